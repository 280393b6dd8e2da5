import { computed, ref } from 'vue'
import { $utils } from '@/services'
import { buildFriendList } from '../contacts/letterGroups'
import { userState } from '../state'

/** The user's partners under the letters of their names, and those whose names hold a text. */
export function usePartnerList() {
  const filter = ref('')
  const canReadNames = ref(false)
  void $utils.pinyin.load().finally(() => (canReadNames.value = true))

  const all = computed(() => (canReadNames.value ? buildFriendList(userState.friendCache.list) : []))
  const groups = computed(() =>
    all.value
      .map(({ key, data }) => ({ key, data: data.filter(({ name }) => name?.includes(filter.value)) }))
      .filter(({ data }) => data.length),
  )
  return { filter, groups, canReadNames }
}
