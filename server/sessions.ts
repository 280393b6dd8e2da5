import { randomBytes } from 'node:crypto'
import type { UserRecord } from '../src/model/objects'
import { PushCode_auth_logout } from '../src/model/constants'
import { tables } from './db'
import type { TeamServer } from './teamServer'
import { userOf } from './users'

/** A token's session: of a device at first, of a user once somebody has signed in with it. */
export interface Session {
  token: string
  deviceId: string
  userId: string | null
  /** opens the push channel; each sign-in has its own, so that an older device can't come back with it */
  imPassword: string | null
  /** the account was signed in on another device */
  ended: number
}

tables(`
  CREATE TABLE IF NOT EXISTS sessions (
    token TEXT PRIMARY KEY, deviceId TEXT NOT NULL, userId TEXT, imPassword TEXT, ended INTEGER NOT NULL DEFAULT 0,
    changedAt INTEGER NOT NULL
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS sessions_by_user ON sessions (userId);
`)

export const secret = () => randomBytes(24).toString('base64url')

export function newSession({ db }: TeamServer, deviceId: string): Session {
  const token = secret()
  db.run('INSERT INTO sessions (token, deviceId, changedAt) VALUES (?, ?, ?)', token, deviceId, Date.now())
  return { token, deviceId, userId: null, imPassword: null, ended: 0 }
}

export function sessionOf({ db }: TeamServer, token: string): Session | undefined {
  const session = db.get<Session>('SELECT * FROM sessions WHERE token = ?', token)
  return session?.ended ? undefined : session
}

export function endSession({ db, pushes }: TeamServer, token: string) {
  db.run('DELETE FROM sessions WHERE token = ?', token)
  pushes.close(token)
}

export function endSessionsOf(server: TeamServer, userId: string) {
  for (const { token } of server.db.all<Session>('SELECT token FROM sessions WHERE userId = ?', userId))
    endSession(server, token)
}

/** The device's session becomes the user's. An account is signed in on one device: the others hear of it and are out. */
export function signIn(server: TeamServer, session: Session, userId: string) {
  const { db, pushes } = server
  const others = db.all<Session>(
    'SELECT * FROM sessions WHERE userId = ? AND token <> ? AND ended = 0',
    userId,
    session.token,
  )
  for (const other of others) {
    if (other.deviceId === session.deviceId) endSession(server, other.token)
    else {
      db.run('UPDATE sessions SET ended = 1, changedAt = ? WHERE token = ?', Date.now(), other.token)
      pushes.sendTo(other.token, { type: PushCode_auth_logout })
      pushes.close(other.token)
    }
  }
  session.userId = userId
  session.imPassword = secret()
  db.run(
    'UPDATE sessions SET userId = ?, imPassword = ?, changedAt = ? WHERE token = ?',
    userId,
    session.imPassword,
    Date.now(),
    session.token,
  )
}

/** Who opens a push channel. An ended session is named too, so that its device can be told. */
export const sessionOfChannel = ({ db }: TeamServer, imId: string, imPassword: string) =>
  db.get<Session>(
    'SELECT sessions.* FROM sessions JOIN users ON users.idCode = userId WHERE imId = ? AND imPassword = ?',
    imId,
    imPassword,
  )

export const userOfSession = (server: TeamServer, session: Session): UserRecord =>
  (session.userId && userOf(server, session.userId)) || { idCode: '' }
