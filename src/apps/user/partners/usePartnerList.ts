import { computed, ref } from 'vue'
import { canReadNames, partnerLetters, readNames } from './partnerLetters'

/** The user's partners under the letters of their names, and those whose names hold a text. */
export function usePartnerList() {
  const filter = ref('')
  void readNames()

  const groups = computed(() =>
    partnerLetters.value
      .map(({ key, data }) => ({ key, data: data.filter(({ name }) => name?.includes(filter.value.trim())) }))
      .filter(({ data }) => data.length),
  )
  return { filter, groups, canReadNames }
}
