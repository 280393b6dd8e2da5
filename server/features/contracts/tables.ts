import { tables, triggers } from '../../db'
import type { TeamServer } from '../../teamServer'

/** A contract is signed on a snapshot of its event. */
tables(`
  CREATE TABLE IF NOT EXISTS contracts (
    content TEXT PRIMARY KEY, snapshot TEXT NOT NULL, event TEXT NOT NULL, creator TEXT NOT NULL,
    createTime INTEGER NOT NULL, sentTime INTEGER, confirmedTime INTEGER, revoking INTEGER NOT NULL DEFAULT 0,
    revokedTime INTEGER,
    -- its event was unlocked before it was sent
    isOld INTEGER NOT NULL DEFAULT 0
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS contracts_by_event ON contracts (event, createTime);
  CREATE TABLE IF NOT EXISTS contractSigners (
    place INTEGER PRIMARY KEY AUTOINCREMENT, content TEXT NOT NULL, user TEXT NOT NULL, confirmedTime INTEGER,
    revokedTime INTEGER, UNIQUE (content, user)
  );
  CREATE INDEX IF NOT EXISTS contractSigners_by_user ON contractSigners (user);
  CREATE TABLE IF NOT EXISTS contractsPutAway (
    user TEXT NOT NULL, event TEXT NOT NULL, PRIMARY KEY (user, event)
  ) WITHOUT ROWID;
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS contracts_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM contracts WHERE content = OLD.content;
    DELETE FROM contractSigners WHERE content = OLD.content;
  END;
`)

export interface ContractRow {
  content: string
  snapshot: string
  event: string
  creator: string
  createTime: number
  /** when the signers were asked */
  sentTime: number | null
  confirmedTime: number | null
  revoking: number
  revokedTime: number | null
  isOld: number
}

export interface SignerRow {
  content: string
  user: string
  confirmedTime: number | null
  revokedTime: number | null
}

const HAS_OTHERS = 'EXISTS (SELECT 1 FROM contractSigners WHERE content = contracts.content AND user <> creator)'

/** Somebody has to do something about it. */
export const IS_OPEN = '(contracts.confirmedTime IS NULL OR revoking AND contracts.revokedTime IS NULL)'

/**
 * An event's contracts, the newest first. One that is being prepared is its creator's alone, and none yet as long as he has
 * chosen nobody: he may only have looked.
 */
export const contractsOf = ({ db }: TeamServer, event: string, user: string, limit = -1, offset = 0, order = '') =>
  db.all<ContractRow>(
    `SELECT * FROM contracts WHERE event = ? AND (sentTime IS NOT NULL OR creator = ? AND ${HAS_OTHERS})
     ORDER BY ${order} createTime DESC LIMIT ? OFFSET ?`,
    event,
    user,
    limit,
    offset,
  )

/** The one that an event's page tells of. Another that is settled doesn't hide it. */
export const foremostContract = (server: TeamServer, event: string, user: string) =>
  contractsOf(server, event, user, 1, 0, `${IS_OPEN} DESC,`)[0]

/** What people have been asked to sign, the newest first. What somebody prepares says nothing of it yet. */
export const sentContracts = ({ db }: TeamServer, event: string) =>
  db.all<ContractRow>(
    'SELECT * FROM contracts WHERE event = ? AND sentTime IS NOT NULL ORDER BY createTime DESC',
    event,
  )
export const pendingOf = (server: TeamServer, event: string) =>
  sentContracts(server, event).filter(({ confirmedTime }) => !confirmedTime)

/** Those that somebody left without choosing anybody, such as by closing the app: their page could take none away. */
export const abandonedContracts = ({ db }: TeamServer, user: string, before: number) =>
  db.all<ContractRow>(
    `SELECT * FROM contracts WHERE creator = ? AND sentTime IS NULL AND createTime < ? AND NOT ${HAS_OTHERS}`,
    user,
    before,
  )
