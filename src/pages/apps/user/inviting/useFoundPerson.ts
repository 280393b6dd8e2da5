/*
 * Looks up one person by phone number and holds the answer in a shallow ref, which is emptied
 * whenever a new lookup starts.
 */
import { shallowRef } from 'vue'
import { findByPhone } from '@/model/partners'
import { $utils } from '@/services'
import type { PhonePerson } from './phonePeople'

const { DC, qnLogs, uiService } = $utils

/** Somebody who isn't in the phone book, by the whole number. */
export function useFoundPerson() {
  const person = shallowRef<PhonePerson>()
  let asked = ''

  async function find(phone: string) {
    // Noted before the number is checked, so deleting a digit also outdates a request under way:
    // its answer is dropped although the shorter number asks nothing.
    asked = phone
    person.value = undefined
    if (!/^\d{11}$/.test(phone)) return
    try {
      const functionType = DC.FunctionType.Bff
      const action = { functionCode: findByPhone, functionType, name: '通过手机号获取信息' }
      const { result } = await uiService.executeAction(action, { vars: { phone } })
      // another number may have been typed meanwhile
      if (!result || asked !== phone) return
      const { idCode, name = '', avatar } = result as { idCode: string; name?: string; avatar?: string }
      person.value = { idCode, name, phone, regName: name, regAvatar: avatar }
    } catch (error) {
      // A failure is only logged, and find resolves all the same.
      qnLogs.log('通过手机号获取信息', error)
    }
  }
  return { person, find }
}
