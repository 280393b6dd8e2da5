import { ref, shallowRef } from 'vue'
import { findByPhone } from '@/model/partners'
import { mobileNumber } from '@/model/phones'
import { $utils } from '@/services'
import type { PhonePerson } from './phonePeople'

const { qnLogs, uiService } = $utils

/** Somebody who isn't in the phone book, by the whole number. */
export function useFoundPerson() {
  const person = shallowRef<PhonePerson>()
  /** The whole number was typed, and nobody has it. */
  const isUnknown = ref(false)
  let asked: string | undefined

  async function find(typed: string) {
    const phone = mobileNumber(typed)
    asked = phone
    person.value = undefined
    isUnknown.value = false
    if (!phone) return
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
