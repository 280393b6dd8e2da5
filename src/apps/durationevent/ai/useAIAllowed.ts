import { ref } from 'vue'
import { device } from '@/kit/device'
import { $utils } from '@/services'

/** On phones of some makers the assistants may not be offered. */
export function useAIAllowed() {
  const isAllowed = ref(true)
  const barred = $utils.uiService.getGlobalSetting('disableAIBrandList') as string[] | undefined
  if (barred?.length)
    device.info().then(
      ({ brand }) => (isAllowed.value = !barred.includes(brand)),
      error => $utils.qnLogs.log('disableAIBrandList, brand:', error),
    )
  return isAllowed
}
