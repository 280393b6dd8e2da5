import { newIdCode } from '@/model/objects'
import { tables } from '../../db'
import type { TeamServer } from '../../teamServer'
import type { EventRow } from '../events/tables'
import { membershipOf } from '../people/teams'

tables(`
  CREATE TABLE IF NOT EXISTS learners (
    team TEXT NOT NULL, user TEXT NOT NULL, idCode TEXT NOT NULL, level INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (team, user)
  ) WITHOUT ROWID;
`)

export const follow = ({ db }: TeamServer, team: string, user: string) =>
  db.insert('learners', { team, user, idCode: newIdCode('kelbo.admin.team.Learner') }, 'ignore')

/** Whoever works in a workspace, or follows what it publishes, uses its templates and begins projects there. */
export const isOf = (server: TeamServer, team: string, user: string) =>
  !!membershipOf(server, team, user) ||
  !!server.db.get('SELECT 1 FROM learners WHERE team = ? AND user = ?', team, user)

/** A template's version is read by whoever may use it, and by everybody who finds it in the market. */
export const readsTemplate = (
  server: TeamServer,
  { idCode, tenant }: Pick<EventRow, 'idCode' | 'tenant'>,
  user: string,
) =>
  isOf(server, tenant, user) ||
  !!server.db.get('SELECT 1 FROM templateInfos WHERE publishVersion = ? AND submitState = 1', idCode)
