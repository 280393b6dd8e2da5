import { tables, triggers } from '../../db'

/**
 * A flow task goes from its applicant to one group of approvers after the other. Each time it reaches somebody is a
 * step, with a log for each of its owners.
 */
tables(`
  CREATE TABLE IF NOT EXISTS flowSteps (
    id INTEGER PRIMARY KEY AUTOINCREMENT, event TEXT NOT NULL, position INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS flowSteps_by_event ON flowSteps (event);
  CREATE TABLE IF NOT EXISTS flowLogs (
    idCode TEXT PRIMARY KEY, step INTEGER NOT NULL, owner TEXT NOT NULL,
    viewed INTEGER NOT NULL DEFAULT 0, finished INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS flowLogs_by_step ON flowLogs (step);
  CREATE INDEX IF NOT EXISTS flowLogs_by_owner ON flowLogs (owner);
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS flowSteps_of_event AFTER DELETE ON events
    BEGIN
      DELETE FROM flowLogs WHERE step IN (SELECT id FROM flowSteps WHERE event = OLD.idCode);
      DELETE FROM flowSteps WHERE event = OLD.idCode;
    END;
`)

export interface StepRow {
  id: number
  event: string
  /** 0 is the applicant's, the approvers' follow */
  position: number
}
export interface LogRow {
  idCode: string
  step: number
  owner: string
  viewed: number
  finished: number
}
