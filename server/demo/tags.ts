import { TeamClass } from '../../src/model/teams'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'

const groups: Record<string, string[]> = {
  优先级: ['紧急', '重要', '一般'],
  阶段: ['策划', '筹备', '执行', '复盘'],
}

/** What the design company sorts its events by. */
export function addTags({ db }: TeamServer) {
  for (const [title, tags] of Object.entries(groups)) {
    const group = demoId('kelbo.tag.TagGroup', title)
    db.run('INSERT INTO tagGroups VALUES (?, ?, ?)', group, demoId(TeamClass.Team, '山岚设计'), title)
    for (const tag of tags)
      db.run('INSERT INTO tags (idCode, tagGroup, title) VALUES (?, ?, ?)', demoId('kelbo.tag.Tag', tag), group, tag)
  }
}
