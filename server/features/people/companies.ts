import * as codes from '@/model/companies'
import { CompanyClass, REPLACE_MEMBER, type Application } from '@/model/companies'
import { MessageTag } from '@/model/messageCards'
import { newIdCode } from '@/model/objects'
import { answer, refuse, type Call } from '../../answers'
import { codeFor } from '../../codes'
import { tables } from '../../db'
import { holds } from '../../searching'
import type { TeamServer } from '../../teamServer'
import { userRow, type UserRow } from '../../users'
import { cardOf, messageCard, operation } from '../chat/cards'
import { iso } from '../events/records'
import { handOverSteps } from '../templates/flowSteps'
import { notify } from '../chat/notices'
import { endRequests } from './teamEnds'
import { join, membershipOf, teamToLead, type TeamRow } from './teams'

/** Who wants to join a company, and which registration there may be his own. One a person and company. */
tables(`
  CREATE TABLE IF NOT EXISTS companyApplications (
    idCode TEXT NOT NULL UNIQUE, company TEXT NOT NULL, user TEXT NOT NULL, registration TEXT NOT NULL DEFAULT '',
    isOpen INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (company, user)
  ) WITHOUT ROWID;
`)

interface ApplicationRow {
  idCode: string
  company: string
  user: string
  registration: string
}

const FOUND = 20
const MOST = 100
const WAITING = '已发送申请，请等待管理员审批。'

answer(codes.findCompanies, ({ db, vars }) => {
  const name = String(vars.companyName ?? '').trim()
  if (!name) return []
  return db
    .all<TeamRow>(`SELECT * FROM teams WHERE company = 1 AND ${holds('name', '?')} ORDER BY name LIMIT ?`, name, FOUND)
    .map(({ idCode, name: found, createTime }) => ({ idCode, name: found, createTime: iso(createTime) }))
})

/** An administrator still has it before him. Otherwise nobody would ever answer, and it is asked again. */
const WAITS = `SELECT 1 FROM companyApplications AS application
  JOIN teamMembers ON team = company AND leader = 1 AND left = 0
  JOIN notices ON notices.user = teamMembers.user AND finished = 0 AND card ->> '$.data.idCode' = application.idCode
  WHERE company = ? AND application.user = ? AND isOpen = 1`

function companyFor({ db, server, user }: Call, { company }: Application) {
  const found = db.get<TeamRow>('SELECT * FROM teams WHERE idCode = ? AND company = 1', company?.idCode ?? '')
  if (!found) refuse('公司不存在')
  if (membershipOf(server, found.idCode, user.idCode)) refuse('您已加入该公司')
  if (db.get(WAITS, found.idCode, user.idCode)) refuse('您已申请加入该公司，请等待管理员审批')
  return found
}

function remember({ db, user }: Call, { idCode: company }: TeamRow, isOpen: boolean, registration = '') {
  const idCode = newIdCode(CompanyClass.Application)
  db.run(
    `INSERT INTO companyApplications (idCode, company, user, registration, isOpen) VALUES (?1, ?2, ?3, ?4, ?5)
     ON CONFLICT (company, user) DO UPDATE SET idCode = ?1, registration = ?4, isOpen = ?5`,
    idCode,
    company,
    user.idCode,
    registration,
    isOpen,
  )
  return idCode
}

const leadersOf = ({ db }: Call, company: string) =>
  db.all<{ user: string }>('SELECT user FROM teamMembers WHERE team = ? AND leader = 1 AND left = 0', company)

/** Asks the administrators. */
function apply(call: Call<Application>, company: TeamRow) {
  const { db, server, user, vars } = call
  const [name, department, remark] = [vars.name, vars.department, vars.remark].map(text =>
    String(text ?? '')
      .trim()
      .slice(0, MOST),
  )
  if (!name) refuse('请输入姓名')
  db.transaction(() => {
    const card = cardOf(remember(call, company, true))
    const facts = { 申请人手机号: userRow(server, user.idCode)?.phone, 所在部门: department, 补充说明: remark }
    const text = Object.entries(facts)
      .flatMap(([about, fact]) => (fact ? `${about}：${fact}` : []))
      .join('\n')
    for (const { user: leader } of leadersOf(call, company.idCode))
      notify(server, leader, { creator: user.idCode, title: `${name}申请加入：${company.name}`, text, card })
  })
}

answer(codes.applyToCompany, call => {
  const { db, user, vars } = call
  const company = companyFor(call, vars)
  const earlier = db.get<{ member: string; phone: string }>(
    `SELECT teamMembers.idCode AS member, phone FROM teamMembers JOIN users ON users.idCode = user
     WHERE team = ? AND left = 0 AND name = ? AND phone IS NOT NULL AND user NOT IN (?, ?)`,
    company.idCode,
    String(vars.name ?? '').trim(),
    user.idCode,
    company.creator,
  )
  if (!earlier) {
    apply(call, company)
    return WAITING
  }
  remember(call, company, false, earlier.member)
  return { idCode: earlier.member, phone: earlier.phone.slice(-4).padStart(earlier.phone.length, '*') }
})
answer(codes.applyDirectly, call => apply(call, companyFor(call, call.vars)))

/** Only a registration that the user was told of, and only while it holds. */
function earlierOf({ db }: TeamServer, user: string | null | undefined, registration = '') {
  const found = db.get<UserRow & { company: string; leader: number }>(
    `SELECT users.*, company, leader FROM companyApplications JOIN teamMembers ON teamMembers.idCode = registration
     JOIN users ON users.idCode = teamMembers.user WHERE companyApplications.user = ? AND registration = ? AND left = 0`,
    user ?? '',
    registration,
  )
  return found ?? refuse('该授权已失效，请重新申请')
}
/** The number is known to the server alone. */
export const phoneOfRegistration = (server: TeamServer, user: string | null | undefined, registration: string) =>
  earlierOf(server, user, registration).phone!

answer(codes.replaceRegistration, call => {
  const { db, server, user, vars } = call
  const earlier = earlierOf(server, user.idCode, vars.fellowAux?.idCode)
  server.codes.use(codeFor(call, earlier.phone!, REPLACE_MEMBER), String(vars.captcha ?? ''))
  db.transaction(() => {
    const leave = 'UPDATE teamMembers SET left = 1, leader = 0, changedAt = ? WHERE team = ? AND user = ?'
    db.run(leave, Date.now(), earlier.company, earlier.idCode)
    join(server, earlier.company, user.idCode, !!earlier.leader)
    handOverSteps(server, earlier.idCode)
    endRequests(server, [earlier.idCode])
    db.run('DELETE FROM companyApplications WHERE company = ? AND user = ?', earlier.company, user.idCode)
  })
  return { replaced: true, message: '已加入公司' }
})

const openOne = ({ db }: Pick<Call, 'db'>, idCode = '') =>
  db.get<ApplicationRow>('SELECT * FROM companyApplications WHERE idCode = ? AND isOpen = 1', idCode)

messageCard(CompanyClass.Application, MessageTag.buttons, (call, idCode) => {
  const found = openOne(call, idCode)
  if (!found || !membershipOf(call.server, found.company, call.user.idCode)?.leader) return
  const objectExpression = { idCode }
  return {
    operationList: [
      operation(codes.acceptApplication, '同意', { objectExpression }),
      operation(codes.denyApplication, '拒绝', { objectExpression }),
    ],
  }
})

const decide = (accepts: boolean) => (call: Call) => {
  const { db, server, user } = call
  const found = openOne(call, call.object.idCode) ?? refuse('该申请已处理')
  const { team } = teamToLead(call, found.company)
  db.transaction(() => {
    db.run('DELETE FROM companyApplications WHERE idCode = ?', found.idCode)
    if (accepts) join(server, team.idCode, found.user)
    const title = accepts ? `您已加入：${team.name}` : `您加入“${team.name}”的申请被拒绝`
    notify(server, found.user, { creator: user.idCode, title })
  })
}
answer(codes.acceptApplication, decide(true))
answer(codes.denyApplication, decide(false))
