import { unregister } from '@/model/auth'
import { TeamClass } from '@/model/teams'
import { answer, refuse } from '../../answers'
import { signOutEverywhere } from '../../sessions'
import { leaveRooms } from '../chat/rooms'
import { carriedBy, handOverEvents, returnTasks } from '../events/owners'
import { handOverSteps } from '../templates/flowSteps'
import { endPartners } from './partners'
import { endRequests, leaveTeams } from './teamEnds'

/**
 * The name stays on what the person wrote. Number, mailbox and password go, so that nobody can sign in as this person
 * and the number begins anew.
 */
answer(unregister, ({ server, db, session, user }) => {
  if (session.until) refuse('请在手机上注销账号')
  const now = Date.now()
  db.transaction(() => {
    leaveTeams(server, user.idCode)
    db.run(
      'UPDATE teamInvitations SET state = ?, changedAt = ? WHERE user = ? AND state = ?',
      TeamClass.Cancelled,
      now,
      user.idCode,
      TeamClass.Inviting,
    )
    handOverSteps(server, user.idCode)
    handOverEvents(server, user.idCode)
    endPartners(server, user.idCode)
    leaveRooms(server, user.idCode)
    db.run('DELETE FROM partnerRequests WHERE state = 0 AND ?1 IN (sender, receiver)', user.idCode)
    db.run('DELETE FROM companyApplications WHERE user = ?', user.idCode)
    db.run('DELETE FROM eventsTopped WHERE user = ?', user.idCode)
    db.run('DELETE FROM auxTags WHERE user = ?', user.idCode)
    db.run('DELETE FROM learners WHERE user = ?', user.idCode)
    db.run('DELETE FROM eventInvitations WHERE user = ?', user.idCode)
    // nothing goes on reminding and reporting, or keeps what was for this person alone
    db.run('DELETE FROM commentsRead WHERE user = ?', user.idCode)
    db.run('DELETE FROM eventReminders WHERE user = ?', user.idCode)
    db.run('DELETE FROM schedules WHERE user = ?', user.idCode)
    db.run('DELETE FROM knownDevices WHERE userId = ?', user.idCode)
    db.run('DELETE FROM aiReports WHERE run IN (SELECT idCode FROM aiRuns WHERE user = ?)', user.idCode)
    db.run('DELETE FROM aiRuns WHERE user = ?', user.idCode)
    db.run('DELETE FROM botMessages WHERE conversation IN (SELECT id FROM botChats WHERE user = ?)', user.idCode)
    db.run('DELETE FROM botChats WHERE user = ?', user.idCode)
    db.run('UPDATE shares SET voided = 1 WHERE sharer = ?', user.idCode)
    db.run(
      `UPDATE users SET phone = NULL, email = NULL, password = NULL, avatar = '', remark = '', registered = 0,
       changedAt = ? WHERE idCode = ?`,
      now,
      user.idCode,
    )
    // each of these asks who still has an account
    returnTasks(server, user.idCode, carriedBy(server, user.idCode), `${user.name}已注销账号`)
    endRequests(server, [user.idCode])
  })
  signOutEverywhere(server, user.idCode, session)
})
