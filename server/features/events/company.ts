import type { TeamServer } from '../../teamServer'
import type { EventRow } from './tables'

/** Whether others take part in an event or are asked to, or somebody has talked about it: it isn't its maker's alone. */
export const hasCompany = (
  { db }: Pick<TeamServer, 'db'>,
  { idCode, titleContent }: Pick<EventRow, 'idCode' | 'titleContent'>,
) =>
  !!db.get(
    `SELECT 1 FROM eventMembers WHERE event = ?1 AND owner = 0
     UNION ALL SELECT 1 FROM eventInvitations WHERE event = ?1
     UNION ALL SELECT 1 FROM topics WHERE event = ?1
     UNION ALL SELECT 1 FROM comments WHERE target IN (SELECT ?2 UNION ALL SELECT content FROM contentLinks WHERE event = ?1)`,
    idCode,
    titleContent,
  )
