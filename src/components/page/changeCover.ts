import { dispatch } from '@/apps/actions'
import { toast } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'

/** Lets the user choose another cover. True once it is set; of anything else he has been told, or he gave up. */
export async function changeCover(object: object): Promise<boolean> {
  if ((object as DEvent).creator?.idCode !== $utils.DC.getSubject().idCode) {
    toast('创建人才能设置图标')
    return false
  }
  return dispatch('apps/common/setIcon', { object: object as DEvent }).then(
    () => true,
    () => false,
  )
}
