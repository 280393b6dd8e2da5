import { getMyTeams, type MemberRecord, type TeamRecord } from '../../src/model/teams'
import { answer } from '../answers'
import { tables } from '../db'
import type { TeamServer } from '../teamServer'
import { toUser, userOf, type UserRow } from '../users'

export const TEAM = 'kelbo.admin.team.Team'
const MEMBER = 'morvane.platform.user.Member'
const TEAM_MEMBER = 'kelbo.admin.team.TeamMember'
const TEAM_LEADER = 'kelbo.admin.team.TeamLeader'
const TEAM_MEMBER_DELETED = 'kelbo.admin.team.TeamMemberDeleted'

tables(`
  CREATE TABLE IF NOT EXISTS teams (
    idCode TEXT PRIMARY KEY, name TEXT NOT NULL, logo TEXT NOT NULL DEFAULT '', brief TEXT NOT NULL DEFAULT '',
    creator TEXT NOT NULL, createTime INTEGER NOT NULL
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS teamMembers (
    idCode TEXT NOT NULL UNIQUE, team TEXT NOT NULL, user TEXT NOT NULL, leader INTEGER NOT NULL DEFAULT 0,
    left INTEGER NOT NULL DEFAULT 0, changedAt INTEGER NOT NULL, PRIMARY KEY (team, user)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS teamMembers_by_user ON teamMembers (user);
`)

export interface TeamRow {
  idCode: string
  name: string
  logo: string
  brief: string
  creator: string
  createTime: number
}

export interface TeamMemberRow {
  idCode: string
  team: string
  user: string
  leader: number
  left: number
  changedAt: number
}

const memberRecord = (row: TeamMemberRow, user: UserRow, team: TeamRow): MemberRecord => ({
  idCode: row.idCode,
  classCodes: row.left ? [TEAM_MEMBER_DELETED] : [MEMBER, TEAM_MEMBER, ...(row.leader ? [TEAM_LEADER] : [])],
  user: toUser(user),
  isCreator: team.creator === row.user,
  _updated_by: new Date(row.changedAt).toISOString(),
})

export const membershipOf = ({ db }: TeamServer, team: string, user: string) =>
  db.get<TeamMemberRow>('SELECT * FROM teamMembers WHERE team = ? AND user = ? AND left = 0', team, user)

export function teamsOf(server: TeamServer, userId: string): TeamRecord[] {
  const { db } = server
  const rows = db.all<TeamRow & { members: number }>(
    `SELECT teams.*, (SELECT count(*) FROM teamMembers WHERE team = teams.idCode AND left = 0) AS members
     FROM teams JOIN teamMembers ON team = teams.idCode WHERE user = ? AND left = 0 ORDER BY createTime, teams.idCode`,
    userId,
  )
  const me = db.get<UserRow>('SELECT * FROM users WHERE idCode = ?', userId)
  return rows.map(({ members, ...team }) => ({
    idCode: team.idCode,
    classCodes: [TEAM],
    name: team.name,
    logo: team.logo,
    brief: team.brief,
    creator: userOf(server, team.creator),
    createTime: new Date(team.createTime).toISOString(),
    actived: true,
    _memberMe: me ? [memberRecord(membershipOf(server, team.idCode, userId)!, me, team)] : [],
    _memberCount: members,
  }))
}

answer(getMyTeams, ({ server, user }) => teamsOf(server, user.idCode))
