import type { TeamServer } from '../../teamServer'
import { SEES_LINK } from './access'
import { isSingle } from './kinds'
import type { ContentRow } from './tables'

/**
 * What an event has one of, such as its time, if that is there already: the one for everybody, else the user's own. What he
 * can't see doesn't stand in his way.
 */
export const singleIn = ({ db }: TeamServer, event: string, kind: string, user = '') =>
  isSingle(kind)
    ? db.get<ContentRow>(
        `SELECT * FROM contentLinks WHERE event = ?1 AND kind = ?3 AND ${SEES_LINK} ORDER BY isPrivate, position`,
        event,
        user,
        kind,
      )
    : undefined
