import { getUserInfo, modifyUserRemark } from '../../src/model/partners'
import { answer } from '../answers'
import { userOf } from '../users'

answer(getUserInfo, ({ server, vars }) => {
  const person = userOf(server, vars.idCode ?? '')
  return person ? [person] : []
})

answer(modifyUserRemark, ({ db, user, vars }) => {
  const remark = String(vars.remark ?? '').trim()
  db.run('UPDATE users SET remark = ?, changedAt = ? WHERE idCode = ?', remark, Date.now(), user.idCode)
})
