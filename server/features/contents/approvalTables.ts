import { tables, triggers } from '../../db'

/** A request for approval belongs to the content of the live event; the snapshot shows the same one. */
tables(`
  CREATE TABLE IF NOT EXISTS approvals (
    content TEXT PRIMARY KEY, snapshot TEXT NOT NULL, applicant TEXT NOT NULL, running INTEGER NOT NULL DEFAULT 0,
    remark TEXT NOT NULL DEFAULT '', sendTime INTEGER, sentForm TEXT NOT NULL DEFAULT ''
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS approveNodes (
    idCode TEXT PRIMARY KEY, content TEXT NOT NULL, position INTEGER NOT NULL, user TEXT NOT NULL, passed INTEGER
  );
  CREATE INDEX IF NOT EXISTS approveNodes_by_content ON approveNodes (content, position);
  CREATE TABLE IF NOT EXISTS approveLogs (
    content TEXT NOT NULL, actionType INTEGER NOT NULL, user TEXT NOT NULL, remark TEXT NOT NULL, time INTEGER NOT NULL,
    -- it went back without him, who couldn't answer
    byItself INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS approveLogs_by_content ON approveLogs (content);
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS approvals_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM approvals WHERE content = OLD.content;
    DELETE FROM approveNodes WHERE content = OLD.content;
    DELETE FROM approveLogs WHERE content = OLD.content;
  END;
`)

export interface ApprovalRow {
  content: string
  snapshot: string
  applicant: string
  /** somebody is asked now */
  running: number
  remark: string
  sendTime: number | null
  /** a digest of what was sent last */
  sentForm: string
}

export interface NodeRow {
  idCode: string
  content: string
  position: number
  user: string
  /** null until decided */
  passed: number | null
}

export interface LogRow {
  actionType: number
  user: string
  remark: string
  time: number
  byItself: number
}
