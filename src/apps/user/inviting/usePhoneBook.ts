import { ref } from 'vue'
import { dispatch } from '@/apps/actions'
import { queryRows } from '@/components/lists/queryRows'
import { phoneBook } from '@/kit/phoneBook'
import { toast } from '@/kit/voices'
import { findByPhones } from '@/model/partners'
import { $utils } from '@/services'
import { clearOnSignOut } from '@/services/signOut'
import { slices, toPeople, type PhonePerson } from './phonePeople'

const MOST_PHONES = 200

/** Kept until the user signs out, since a browser has him choose the people each time. */
const people = ref<PhonePerson[]>([])
clearOnSignOut(() => (people.value = []))

/** Who of the phone book has registered, piece after piece. */
async function lookUp() {
  const byPhone = new Map(people.value.map(person => [person.phone, person]))
  for (const phones of slices([...byPhone.keys()], MOST_PHONES)) {
    try {
      for (const { idCode, phone = '', name, avatar } of await queryRows(findByPhones, { phones })) {
        const person = byPhone.get(phone)
        if (person) Object.assign(person, { idCode, regName: name, regAvatar: avatar })
      }
    } catch (error) {
      $utils.qnLogs.log('查询用户信息失败', error)
    }
  }
}

/** The people in the phone's address book. Without the user's leave there are none. */
export function usePhoneBook() {
  async function read() {
    // a browser asks for nothing, and lets nobody choose whose tap had to wait
    if (
      !phoneBook.needsTap &&
      (await dispatch('apps/common/requestPermissions', ['android.permission.READ_CONTACTS'])) !== 1
    )
      return
    const [entries] = await Promise.all([phoneBook.read(), $utils.pinyin.load()])
    people.value = toPeople(entries)
    if (entries.length && !people.value.length) toast('没有找到有手机号码的联系人')
    void lookUp()
  }
  return { people, read, needsTap: phoneBook.needsTap }
}
