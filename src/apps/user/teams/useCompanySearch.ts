import { ref, shallowRef, watch } from 'vue'
import { findCompanies, type Company } from '@/model/companies'
import { $utils } from '@/services'

/** Companies by their name, while it is typed. */
export function useCompanySearch() {
  const text = ref('')
  const found = shallowRef<Company[]>([])

  watch(text, async companyName => {
    if (!companyName.trim()) return void (found.value = [])
    try {
      const { result } = await $utils.uiService.executeBffAction(findCompanies, { vars: { companyName } })
      // an answer may come after the next letter
      if (text.value === companyName) found.value = result ?? []
    } catch (error) {
      $utils.qnLogs.log('查询公司出错', error)
    }
  })
  return { text, found }
}
