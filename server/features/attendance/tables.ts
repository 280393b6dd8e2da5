import { tables } from '../../db'

/**
 * Who of a workspace clocks in, where, and when he did. A record belongs to one day of China's clock; a missed one is
 * mended by an event, the request for it. Leave is what was agreed on, whatever becomes of its request.
 */
tables(`
  CREATE TABLE IF NOT EXISTS attendanceGroups (
    team TEXT PRIMARY KEY, since TEXT NOT NULL, endsAt INTEGER NOT NULL, leaveTemplate TEXT,
    startsAt INTEGER NOT NULL DEFAULT 540
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS attendanceOffices (
    team TEXT NOT NULL, name TEXT NOT NULL, latitude REAL NOT NULL, longitude REAL NOT NULL, radius REAL NOT NULL,
    PRIMARY KEY (team, name)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS attendanceMembers (
    team TEXT NOT NULL, user TEXT NOT NULL, autoClock INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (team, user)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS attendanceRecords (
    idCode TEXT NOT NULL UNIQUE, team TEXT NOT NULL, user TEXT NOT NULL, day TEXT NOT NULL,
    clockInTime INTEGER, clockIn TEXT, clockOutTime INTEGER, clockOut TEXT, fixEvent TEXT,
    PRIMARY KEY (team, user, day)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS attendanceLeaves (
    team TEXT NOT NULL, user TEXT NOT NULL, startTime INTEGER NOT NULL, endTime INTEGER NOT NULL,
    -- its application, where that is known
    event TEXT
  );
  CREATE INDEX IF NOT EXISTS attendanceLeaves_by_user ON attendanceLeaves (team, user);
  CREATE INDEX IF NOT EXISTS attendanceLeaves_by_event ON attendanceLeaves (event);
`)

export interface GroupRow {
  team: string
  /** the first day that counts */
  since: string
  /** when the working day begins and is over, in minutes after midnight */
  startsAt: number
  endsAt: number
  leaveTemplate: string | null
  /** the member wants to be clocked by the app */
  autoClock: number
}

export interface RecordRow {
  idCode: string
  team: string
  user: string
  day: string
  clockInTime: number | null
  /** where, and why when it was outside, as JSON */
  clockIn: string | null
  clockOutTime: number | null
  clockOut: string | null
  fixEvent: string | null
}
