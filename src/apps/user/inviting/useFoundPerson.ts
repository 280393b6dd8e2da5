import { ref, shallowRef } from 'vue'
import { findByPhone } from '@/model/partners'
import { $utils } from '@/services'
import type { PhonePerson } from './phonePeople'

const { qnLogs, uiService } = $utils

/** Somebody who isn't in the phone book, by the whole number. */
export function useFoundPerson() {
  const person = shallowRef<PhonePerson>()
  /** The whole number was typed, and nobody has it. */
  const isUnknown = ref(false)
  let asked = ''

  async function find(phone: string) {
    asked = phone
    person.value = undefined
    isUnknown.value = false
    if (!/^\d{11}$/.test(phone)) return
    try {
      const { result } = await uiService.executeBffAction(findByPhone, { vars: { phone } })
      // another number may have been typed meanwhile
      if (asked !== phone) return
      if (!result) return void (isUnknown.value = true)
      const { idCode, name = '', avatar } = result
      person.value = { idCode, name, phone, regName: name, regAvatar: avatar }
    } catch (error) {
      qnLogs.log('通过手机号获取信息', error)
    }
  }
  return { person, isUnknown, find }
}
