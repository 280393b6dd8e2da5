/** Everything that one person can have many of: as it is in a large company, or ten of each. */
import { midnight } from '../server/days'
import { personId, workspaceId } from '../server/demo/people'
import { post } from '../server/features/chat/messages'
import { addRoom } from '../server/features/chat/rooms'
import { addPartners } from '../server/features/people/partners'
import { addContent, addEvent, addItem, setMember } from '../server/features/events/write'
import type { EventRow } from '../server/features/events/tables'
import type { TeamServer } from '../server/teamServer'
import { addUser } from '../server/users'
import { CommentClass } from '../src/model/comments'
import { ContentClass, EventClass } from '../src/model/eventClasses'
import { newIdCode } from '../src/model/objects'
import { richOf } from '../src/model/richText'
import { TeamClass } from '../src/model/teams'

/**
 * How many of each a small account gets. The comments' writers rotate through as many people, who
 * exist in both sizes.
 */
const FEW = 10
const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

/** Who has it all, and leads the workspace where it is. */
export const busy = personId('周敏')
const tenant = workspaceId('山岚设计')
/** Projects that hold many of one thing stand first in the list. */
export const large = { members: '成员多', files: '附件多', pictures: '图片多', tasks: '任务多', comments: '评论多' }

/**
 * Both strings must keep twenty letters, since `nameOf` counts in twenties: 21 gives 李晓思, and
 * names repeat only from 8000 on.
 */
const names = '陈李王赵林孙何周吴郑冯褚卫蒋沈韩杨朱秦许'
const given = '思晓雨一可浩佳敏子欣文静立群海燕明月春秋'
/** Under all letters, and none twice. */
const nameOf = (n: number) => names[n % 20]! + given[Math.trunc(n / 20) % 20]! + given[Math.trunc(n / 400) % 20]!

export function fill(server: TeamServer, isLarge: boolean) {
  const { db } = server
  // The numbers from 0: `rows(600)` ends at 599 in a large account and at 9 in a small one.
  const rows = (many: number) => Array.from({ length: isLarge ? many : FEW }, (_, n) => n)
  const text = richOf('第一版方案已经发给客户，等回复后再定材料和进场时间。'.repeat(4))
  const common = { creator: busy, tenant, more: { text } }
  // The spread is shallow, so this `more` replaces the one in `common` and has to name the text
  // again.
  const addProject = (title: string, more = {}, time?: number) =>
    addEvent(server, { ...common, purpose: EventClass.Project, title, time, more: { text, ...more } })

  db.transaction(() => {
    // The two groups start at different numbers so that no account occurs twice. Their names do:
    // partner 5 and member 5 are called the same.
    const addPerson = (number: number, n: number) =>
      addUser(server, { account: String(number + n), name: nameOf(n) }).idCode
    const people = rows(2000).map(n => addPerson(13_900_000_000, n))
    for (const person of people) addPartners(server, busy, person)
    for (const user of rows(800).map(n => addPerson(13_700_000_000, n)))
      db.insert('teamMembers', {
        idCode: newIdCode(TeamClass.Member),
        team: tenant,
        user,
        leader: 0,
        changedAt: Date.now(),
      })

    // Thirty days leave room for what is counted up from here: 600 rooms a minute apart take ten
    // hours.
    const past = Date.now() - 30 * DAY
    for (const n of rows(600)) {
      // Each room has its own partner, who also writes the message, so there mustn't be more rooms
      // than people.
      const user = { idCode: people[n]! }
      const topic = addRoom({ db }, { kind: 'group', title: `群 ${n}`, creator: busy, members: [busy, user.idCode] })
      const content = { text: '材料已经到了，明天可以进场。' }
      post({ server, db, user }, { topic, content, createTime: past + n * MINUTE })
    }
    const fileOf = (n: number) => ({
      idCode: newIdCode('morvane.platform.Attachment'),
      filename: `报价 ${n}.pdf`,
      fileext: 'pdf',
      size: 100_000 + n,
      uploader: { idCode: busy, name: '周敏' },
      uploadTime: new Date(past).toISOString(),
    })
    for (const n of rows(3400)) addProject(`项目 ${n}`, { attachments: [fileOf(n)] }, past + n)
    for (const n of rows(1500)) {
      // Deadlines lie an hour apart around now: number 0 was due 700 hours ago, number 1499 is due
      // in 799 hours. In a small account all ten are overdue.
      const endTime = new Date(Date.now() + (n - 700) * 60 * MINUTE).toISOString()
      addEvent(server, { ...common, purpose: EventClass.Task, title: `待办 ${n}`, time: past, endTime })
    }

    const addDate = (start: number) => {
      const [startTime, endTime] = [start, start + 20 * MINUTE].map(time => new Date(time).toISOString())
      addEvent(server, { ...common, purpose: EventClass.Memo, title: '看现场', time: past, startTime, endTime })
    }
    // End to end from midnight, 70 dates of 20 minutes last until 23:20, so they all fall on
    // today.
    for (const n of rows(70)) addDate(midnight() + n * 20 * MINUTE)
    // Odd numbers go to the days from tomorrow on, even ones to the hundred days before today.
    // Each half has 4000 dates 36 minutes apart, which is 40 a day for 100 days, so the past ones
    // stop short of today.
    if (isLarge) for (const n of rows(8000)) addDate(midnight(n % 2 ? 1 : -100) + Math.trunc(n / 2) * 36 * MINUTE)

    const members = addProject(large.members)
    for (const user of people.slice(0, 600)) setMember(server, members.idCode, user)

    addProject(large.files, { attachments: rows(2000).map(fileOf) })
    // Built on `fileOf`, whose name and ending are replaced, so each picture gets an id of its own
    // as well.
    const pictureOf = (n: number) => ({ ...fileOf(n), filename: `现场 ${n}.jpg`, fileext: 'jpg', fileType: 'image' })
    addProject(large.pictures, { attachments: rows(1500).map(pictureOf) })

    // A task needs both: the event with its `parent`, and an item in the parent's list that points
    // to it. The rows are returned so that tasks can be put below them in turn.
    const addTasks = (parent: EventRow, count: number) => {
      const { idCode: event } = parent
      const { content: list } = addContent(server, { event, creator: busy, kind: ContentClass.SubEventList })
      return Array.from({ length: count }, (_, n) => {
        // Somebody else than `busy` creates the tasks, so `creator` has to come after the spread.
        const task = { ...common, purpose: EventClass.Task, creator: people[0]!, parent, title: `任务 ${n}` }
        const row = addEvent(server, task)
        addItem(server, { list, kind: ContentClass.SubEventItem, creator: busy, event: row.idCode })
        return row
      })
    }
    const tasks = addTasks(addProject(large.tasks), isLarge ? 40 : FEW)
    // A second level, 40 times 100 tasks, which makes 4040 with the first. A small account has
    // just the first ten.
    if (isLarge) for (const task of tasks) addTasks(task, 100)

    // Comments hang on the project's title content and not on the project itself.
    const { titleContent } = addProject(large.comments)
    for (const n of rows(800))
      db.insert('comments', {
        idCode: newIdCode(CommentClass.Comment),
        target: titleContent,
        creator: people[n % FEW]!,
        createTime: past + n * MINUTE,
        said: 1,
        data: JSON.stringify({ text: `第 ${n} 条：材料已经到了，明天可以进场。` }),
      })
  })
}
