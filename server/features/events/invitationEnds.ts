import type { Call } from '../../answers'
import { closeCard } from '../chat/cards'
import { aboutEvent, notify } from '../chat/notices'

const answers = { 已同意: '接受', 已拒绝: '拒绝' }

/**
 * Takes an invitation away once it is answered, or needs no answer. Its notice says what became of it, and whoever
 * invited hears what the invited one decided himself.
 */
export function endInvitation(
  { server, db, user: by }: Pick<Call, 'server' | 'db' | 'user'>,
  event: string,
  user: string,
  answer: keyof typeof answers = '已同意',
) {
  const found = db.get<{ idCode: string; inviter: string; title: string }>(
    `SELECT eventInvitations.idCode, coalesce(nullif(inviter, ''), creator) AS inviter, title
      FROM eventInvitations JOIN events ON events.idCode = event WHERE event = ? AND user = ?`,
    event,
    user,
  )
  if (!found) return
  const { idCode, inviter, title } = found
  db.run('DELETE FROM eventInvitations WHERE idCode = ?', idCode)
  const isOwn = by.idCode === user
  closeCard({ db }, idCode, user, isOwn ? answer : '已加入')
  if (isOwn)
    notify(server, inviter, {
      creator: user,
      title: `${by.name ?? ''} ${answers[answer]}了加入事项的邀请：${title}`,
      about: [aboutEvent({ idCode: event, title })],
    })
}
