import { SentState } from '@/model/partners'
import { addPartners } from '../features/people/partners'
import { request } from '../features/people/partnersRequests'
import type { TeamServer } from '../teamServer'
import { addUser, personFor } from '../users'
import { personId } from './people'

/** People of other companies: they are in no workspace, and known to some as partners. */
const outside = [
  ['宋安琪', '13900000011', '花艺与陈列'],
  ['邓文博', '13900000012', '锦程印务'],
  ['吴凯', '13900000013', '灯光音响租赁'],
  ['Grace Lin', '13900000014', '会展口译'],
] as const

const partners: [one: string, other: string, remark?: string][] = [
  ['周敏', '李晓明'],
  ['周敏', '王雨桐'],
  ['周敏', '林可欣'],
  ['周敏', '赵一帆'],
  ['周敏', '宋安琪', '秋季发布会的花艺'],
  ['周敏', '邓文博', '邀请函印刷'],
  ['周敏', 'Grace Lin'],
  ['李晓明', '王雨桐'],
  ['李晓明', '邓文博'],
]

/** Whom 周敏 has asked, and who asks her. */
const [refusing, unregistered] = ['孙浩然', '13700000021']

export function addPartnerships(server: TeamServer) {
  const { db } = server
  for (const [name, phone, remark] of outside) {
    addUser(server, { account: phone, name, idCode: personId(name) })
    db.run('UPDATE users SET remark = ? WHERE idCode = ?', remark, personId(name))
  }
  for (const [one, other, remark = ''] of partners) {
    addPartners(server, personId(one), personId(other))
    const row = [remark, personId(one), personId(other)]
    db.run('UPDATE partners SET remarkName = ? WHERE user = ? AND partner = ?', ...row)
  }
  request(server, personId('何佳怡'), [{ receiver: personId('周敏'), remark: '客户回访的名单想先和你对一下' }])
  request(server, personId('吴凯'), [{ receiver: personId('周敏'), remark: '通过手机号添加伙伴' }])
  const receivers = [personFor(server, { phone: unregistered }).idCode, personId(refusing)]
  request(
    server,
    personId('周敏'),
    receivers.map(receiver => ({ receiver })),
  )
  db.run('UPDATE partnerRequests SET state = ? WHERE receiver = ?', SentState.refused, personId(refusing))
}
