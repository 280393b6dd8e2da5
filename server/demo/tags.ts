import { EventClass } from '@/model/eventClasses'
import { TAG_CONTENT } from '@/model/tags'
import { TeamClass } from '@/model/teams'
import { addContent } from '../features/events/write'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId } from './people'

const groups: Record<string, string[]> = {
  优先级: ['紧急', '重要', '一般'],
  阶段: ['策划', '筹备', '执行', '复盘'],
  工作面: ['舞台', '物料', '现场'],
}

/** Tasks of the new website, by the stage that they belong to. */
const stages: Record<string, string> = {
  首页与案例页线框图: '策划',
  移动端视觉稿: '执行',
  旧链接跳转对照表: '筹备',
}

function addStages(server: TeamServer) {
  const tagGroup = demoId('kelbo.tag.TagGroup', '阶段')
  for (const [task, title] of Object.entries(stages)) {
    const event = demoId(EventClass.Event, `官网与小程序改版 ${task}`)
    const tag = { idCode: demoId('kelbo.tag.Tag', title), title }
    server.db.run(
      "UPDATE events SET more = json_set(more, '$.tags', json(?)) WHERE idCode = ?",
      JSON.stringify([tag]),
      event,
    )
    addContent(server, {
      event,
      kind: TAG_CONTENT,
      creator: personId('王雨桐'),
      title: '阶段',
      data: { tagGroup, tags: [tag.idCode] },
    })
  }
}

/** What the design company sorts its events by. */
export function addTags(server: TeamServer) {
  const { db } = server
  for (const [title, tags] of Object.entries(groups)) {
    const group = demoId('kelbo.tag.TagGroup', title)
    db.run('INSERT INTO tagGroups VALUES (?, ?, ?)', group, demoId(TeamClass.Team, '山岚设计'), title)
    for (const tag of tags)
      db.run('INSERT INTO tags (idCode, tagGroup, title) VALUES (?, ?, ?)', demoId('kelbo.tag.Tag', tag), group, tag)
  }
  addStages(server)
}
