import { EventClass } from '@/model/eventClasses'
import { addSigner, makeContract, noteState } from '../features/contracts/records'
import type { ContractRow } from '../features/contracts/tables'
import { eventRow } from '../features/events/access'
import type { TeamServer } from '../teamServer'
import { demoId } from './ids'
import { personId, type people } from './people'

type Name = (typeof people)[number][0]

interface DemoContract {
  event: string
  creator: Name
  signed: Name[]
  waiting?: Name[]
  /** everybody had signed; now these have agreed to revoke it */
  revoked?: Name[]
}

const contracts: DemoContract[] = [
  { event: '年度供应商评审', creator: '陈思远', signed: ['陈思远', '赵一帆'], waiting: ['周敏'] },
  { event: '官网与小程序改版', creator: '王雨桐', signed: ['王雨桐', '林可欣', '周敏'] },
  { event: '仓库盘点与条码更换', creator: '赵一帆', signed: ['赵一帆', '周敏'], revoked: ['赵一帆'] },
]

/** One contract that waits for 周敏, one that stands and one that is being revoked. */
export function addContracts(server: TeamServer) {
  const { db } = server
  contracts.forEach(({ event, creator, signed, waiting = [], revoked }, n) => {
    const caller = { server, user: { idCode: personId(creator) } }
    const { content, snapshot } = makeContract(caller, eventRow(server, demoId(EventClass.Event, event))!)
    const sent = Date.now() - (n * 30 + 5) * 3_600_000
    db.run('UPDATE events SET createTime = ? WHERE idCode = ?', sent, snapshot)
    for (const name of [...signed, ...waiting]) addSigner(caller, content, personId(name))
    const sign = (column: string, names: Name[]) =>
      names.forEach((name, minutes) =>
        db.run(
          `UPDATE contractSigners SET ${column} = ? WHERE content = ? AND user = ?`,
          sent + (minutes + 9) * 60_000,
          content,
          personId(name),
        ),
      )
    sign('confirmedTime', signed)
    sign('revokedTime', revoked ?? [])
    db.run(
      'UPDATE contracts SET createTime = ?1, sentTime = ?1, confirmedTime = ?2, revoking = ?3 WHERE content = ?4',
      sent,
      waiting.length ? null : sent + 3_600_000,
      !!revoked,
      content,
    )
    noteState(caller, db.get<ContractRow>('SELECT * FROM contracts WHERE content = ?', content)!)
  })
}
