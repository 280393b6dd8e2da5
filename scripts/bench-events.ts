/** Lists and a large event, asked for over HTTP with 5,000 events in the workspace. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer } from '../server'
import { personId, workspaceId } from '../server/demo/people'
import { addContent, addEvent, addItem, setMember } from '../server/features/events/write'
import { newSession, signIn } from '../server/sessions'
import { ContentClass, EventClass } from '../src/model/eventClasses'
import * as codes from '../src/model/eventCodes'
import { projectListAll, searchEvents, todoUnfinished } from '../src/model/home'
import { signVars } from '../src/model/signing'

const EVENTS = 5000
const CONTENTS = 300
const RUNS = 40

const dataDir = mkdtempSync(join(tmpdir(), 'vantrel-bench-'))
const { server, url, close } = await createServer({ dataDir, dist: dataDir })

const [busy, quiet] = ['周敏', '孙浩然']
const common = { creator: personId('李晓明'), tenant: workspaceId('山岚设计') }
const text = '第一版方案已经发给客户，等回复后再定材料和进场时间。'.repeat(4)

/** 周敏 takes part in everything, 孙浩然 in a handful of old projects. */
const large = server.db.transaction(() => {
  // Project n gets the time n. busy joins all 5,000, quiet only those with n from 0 to 4, so the
  // server has to find quiet's five among just as many events.
  for (let n = 0; n < EVENTS; n++) {
    const { idCode } = addEvent(server, {
      ...common,
      purpose: EventClass.Project,
      title: `项目 ${n}`,
      time: n,
      more: { text },
    })
    setMember(server, idCode, personId(busy))
    if (n < 5) setMember(server, idCode, personId(quiet))
  }
  const event = addEvent(server, { ...common, purpose: EventClass.Project, title: '年度总项目', more: { text } })
  setMember(server, event.idCode, personId(busy), { executor: 1 })
  for (let n = 0; n < CONTENTS; n++) {
    const task = { ...common, purpose: EventClass.Task, title: `子项 ${n}`, parent: event, more: { text } }
    const content = { event: event.idCode, creator: common.creator, title: `内容 ${n}` }
    // Three kinds take turns: n = 0 adds a task as a content of its own, n = 1 a text, n = 2 a
    // list with one task in it. With 300 contents that makes 100 of each, and 200 more events.
    if (n % 3 === 0)
      addContent(server, { ...content, kind: ContentClass.SubEvent, subEvent: addEvent(server, task).idCode })
    else if (n % 3 === 1) addContent(server, { ...content, kind: ContentClass.Result, data: { text } })
    else {
      // The list has to be added first, since its item refers to it by the id that comes back.
      const list = addContent(server, { ...content, kind: ContentClass.SubEventList }).content
      addItem(server, {
        list,
        kind: ContentClass.SubEventItem,
        creator: common.creator,
        event: addEvent(server, task).idCode,
      })
    }
  }
  return event
})

/**
 * The session is signed in directly on the server object, so no login goes over HTTP; ask sends
 * the token that comes back.
 */
function signedIn(name: string) {
  const session = newSession(server, name)
  signIn(server, session, personId(name))
  return session.token
}
const tokens = { [busy]: signedIn(busy), [quiet]: signedIn(quiet) }

async function ask(name: string, code: string, condition: object) {
  const body = JSON.stringify(signVars(process.env.VITE_SIGNING_TEXT!, code, '', condition))
  const headers = { 'Sorvik-Token': tokens[name]! }
  const route = new URL(`/h5/service/rest/pellory_de_bff/v1/activity/exec/${code}`, url)
  const reply = await fetch(route, { method: 'POST', headers, body })
  // Reading the reply to its end counts towards the measured time. A refusal throws, so a quick
  // error can't pass for a quick answer.
  const { returnCode } = (await reply.json()) as { returnCode: string }
  if (returnCode !== 'SUCCESS') throw new Error(`${code} was refused`)
}

let failed = false
async function measure(what: string, limit: number, work: () => Promise<unknown>) {
  const times: number[] = []
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now()
    await work()
    times.push(performance.now() - start)
  }
  // RUNS >> 1 is 20, so of 40 sorted times the 21st counts, the upper of the two in the middle. A
  // few slow runs, such as the first, hardly move it.
  const median = times.sort((a, b) => a - b)[RUNS >> 1]!
  // Once true it stays true, so one measure over its limit fails the whole run, while those after
  // it are still made. A median equal to the limit passes.
  failed ||= median > limit
  console.log(`${median > limit ? '✗' : '✓'} ${median.toFixed(1).padStart(6)} ms  (limit ${limit})  ${what}`)
}

const page = { vars: { from: 0, size: 10 } }
const object = { idCode: large.idCode }
await measure('a page of the project list', 30, () => ask(busy, projectListAll, page))
await measure('the same for somebody in few projects', 30, () => ask(quiet, projectListAll, page))
await measure('the to-do list', 30, () => ask(busy, todoUnfinished, {}))
await measure('a search without a hit', 30, () => ask(busy, searchEvents, { vars: { searchText: '没有', offset: 0 } }))
await measure(`an event with ${CONTENTS} contents`, 100, () => ask(busy, codes.getEventDetail, { object }))
// The four requests go out at once, so a run lasts until the slowest has answered.
await measure('the same in the parts that a page asks for', 100, () =>
  Promise.all([
    ask(busy, codes.getEventSelf, { object }),
    ask(busy, codes.getEventAuth, { object }),
    ask(busy, codes.queryEventMembers, { vars: object }),
    ask(busy, codes.getEventContentLinks, { object }),
  ]),
)

// The server is closed first, since its data lies in the folder that is removed next.
await close()
rmSync(dataDir, { recursive: true })
process.exitCode = failed ? 1 : 0
