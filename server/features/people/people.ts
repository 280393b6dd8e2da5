/*
 * Looks up people by id or phone number, and lets a user write the remark on his own record.
 */
import { findByPhone, findByPhones, getUserInfo, modifyUserRemark } from '@/model/partners'
import { answer } from '../../answers'
import { toUser, userOf, type UserRow } from '../../users'

const MOST_PEOPLE = 50
// Ids beyond the first 50 are ignored, and unknown ones are left out, so the answer may be shorter
// than the question.
answer(getUserInfo, ({ server, vars }) =>
  (vars.idCodes ?? [vars.idCode ?? '']).slice(0, MOST_PEOPLE).flatMap(idCode => userOf(server, idCode) ?? []),
)

answer(modifyUserRemark, ({ db, user, vars }) => {
  const remark = String(vars.remark ?? '').trim()
  db.run('UPDATE users SET remark = ?, changedAt = ? WHERE idCode = ?', remark, Date.now(), user.idCode)
})

const MOST_PHONES = 200

// Somebody invited by number may have a row without being registered, hence the condition.
answer(findByPhones, ({ db, vars }) =>
  db
    .all<UserRow>(
      'SELECT * FROM users WHERE registered = 1 AND phone IN (SELECT value FROM json_each(?))',
      JSON.stringify((vars.phones ?? []).slice(0, MOST_PHONES)),
    )
    .map(toUser),
)

answer(findByPhone, ({ db, vars }) => {
  const row = db.get<UserRow>('SELECT * FROM users WHERE registered = 1 AND phone = ?', String(vars.phone ?? ''))
  return row && toUser(row)
})
