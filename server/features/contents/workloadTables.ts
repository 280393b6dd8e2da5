import { tables, triggers } from '../../db'

/** How far the work has come, and who said so. A copy of the event begins anew. */
tables(`
  CREATE TABLE IF NOT EXISTS workloadReports (
    idCode TEXT PRIMARY KEY, workload TEXT NOT NULL, user TEXT NOT NULL, amount REAL NOT NULL, unit TEXT NOT NULL,
    createTime INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS workloadReports_by_workload ON workloadReports (workload);
  CREATE TABLE IF NOT EXISTS workloadDone (
    workload TEXT PRIMARY KEY, currAmount REAL NOT NULL, progress REAL NOT NULL
  ) WITHOUT ROWID;
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS workload_goes AFTER DELETE ON contentLinks BEGIN
    DELETE FROM workloadReports WHERE workload = OLD.content;
    DELETE FROM workloadDone WHERE workload = OLD.content;
  END;
`)

export interface ReportRow {
  idCode: string
  workload: string
  user: string
  amount: number
  unit: string
  createTime: number
}

/** Fields of a workload that lie in its link. */
export interface StoredWorkload {
  amount?: number
  unit?: string
  remark?: string
}
