import { onBackPress } from '@/kit/pages'
import { holdUnsaved } from '@/kit/unsaved'
import { modal } from '@/kit/voices'

/** Whoever leaves what he hasn't saved is asked first. */
export const mayDiscard = async () => (await modal({ title: '询问', content: '内容还没有保存，确定放弃吗？' })).confirm

/** The same for a page: also when the app is closed. */
export function askIfUnsaved(isUnsaved: () => boolean) {
  holdUnsaved(isUnsaved)
  onBackPress(async ({ from }) => from === 'backbutton' && isUnsaved() && !(await mayDiscard()))
}

/**
 * For fields that are saved as soon as they are left: what couldn't be, or where the cursor still stands, is saved before
 * the page goes.
 */
export function saveBeforeLeaving(isUnsaved: () => boolean, save: () => Promise<unknown>) {
  holdUnsaved(isUnsaved)
  onBackPress(async ({ from }) => {
    if (from !== 'backbutton' || !isUnsaved()) return false
    await save()
    return isUnsaved() && !(await mayDiscard())
  })
}

/** A form is unsaved as long as it differs from what it held when the returned function was called last. */
export function askIfChanged(read: () => unknown) {
  let saved: string | undefined
  const now = () => JSON.stringify(read())
  askIfUnsaved(() => saved !== undefined && now() !== saved)
  return (held = read()) => void (saved = JSON.stringify(held))
}
