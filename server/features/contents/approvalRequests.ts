import { APPROVAL } from '../../../src/model/approvals'
import type { Call } from '../../answers'
import { preparedRemark } from './approvalRecords'
import { moreOf } from '../events/access'
import { takeSnapshot } from '../events/snapshots'
import type { ContentRow, EventRow } from '../events/tables'
import { addContent, saveMore } from '../events/write'

/** A request is made about the event as it stands now. Answers the snapshot in which it is worked on. */
export function makeRequest(caller: Pick<Call, 'server' | 'user'>, link: ContentRow, event: EventRow): string {
  const { server, user } = caller
  const { db } = server
  return db.transaction(() => {
    const snapshot = takeSnapshot(caller, event)
    const { idCode } = snapshot
    // whoever is asked may ask back
    saveMore(server, idCode, { ...moreOf(snapshot), settings: { allowComment: true } })
    // its footer shows the request itself, which a frozen copy of it would only contradict
    db.run(
      "DELETE FROM contentLinks WHERE event = ? AND kind = ? AND json_extract(data, '$.data.idCode') = ?",
      idCode,
      APPROVAL,
      link.content,
    )
    const { title, content } = link
    addContent(server, { event: idCode, kind: APPROVAL, creator: user.idCode, title, data: { of: content } })
    db.run(
      'INSERT INTO approvals (content, snapshot, applicant, remark) VALUES (?, ?, ?, ?)',
      content,
      idCode,
      user.idCode,
      preparedRemark(link),
    )
    return idCode
  })
}
