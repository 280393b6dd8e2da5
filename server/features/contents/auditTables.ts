import { tables, triggers } from '../../db'

/** Who does a piece of work and who passes it. A copy of the event begins without them. */
tables(`
  CREATE TABLE IF NOT EXISTS auditPeople (
    idCode TEXT NOT NULL UNIQUE, audit TEXT NOT NULL, user TEXT NOT NULL, audits INTEGER NOT NULL,
    doneTime INTEGER,
    -- somebody knows that he can't do it any more
    toldGone INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (audit, user)
  );
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS auditPeople_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM auditPeople WHERE audit = OLD.content;
  END;
`)

export interface AuditPersonRow {
  idCode: string
  audit: string
  user: string
  /** 0 executor, 1 auditor */
  audits: number
  /** when the work was submitted or passed */
  doneTime: number | null
  toldGone: number
}
