import { onMounted, reactive, ref } from 'vue'
import { addressIn, type TypedLink } from '@/components/links/typedLink'
import { askIfChanged } from '@/components/mayDiscard'
import { clipboard } from '@/kit/clipboard'
import { modal } from '@/kit/voices'
import { beginningOf } from '@/model/signs'
import { useDialog } from '@/services/dialogs'
import { editPageLink } from './dialogs'

const SHORT = 100
const shortAddress = (address: string) => (address.length > SHORT ? `${beginningOf(address, SHORT)}...` : address)

/**
 * The link that a dialog edits. Without an address it begins with one that was copied before, if the user likes.
 * `follow` says what a new address changes in the link.
 */
export function useLinkDialog(follow: (link: TypedLink) => () => unknown, end?: RegExp) {
  // both kinds are asked alike
  const dialog = useDialog(editPageLink)
  const link = reactive<TypedLink>({
    title: '',
    src: '',
    remark: '',
    thumbnail: '',
    ...dialog.given.vars,
  })
  const look = follow(link)

  async function offerClipboard() {
    const text = (await clipboard.read()).trim()
    const address = addressIn(text, end)
    if (!address) return
    const content = `是否从剪贴板粘贴地址：\n${shortAddress(address)}`
    if (!(await modal({ title: '操作提示', content })).confirm) return
    link.src = text
    await look()
  }
  const { title } = link
  /** What its page calls itself comes by itself. */
  const isNamed = ref(false)
  const noteTyped = askIfChanged(() => [link.src.trim(), link.remark, isNamed.value ? link.title : title])
  // one that couldn't be saved comes back, and isn't there for anybody yet
  noteTyped(link.src && !link.idCode ? [] : undefined)
  onMounted(() => (link.src ? look() : offerClipboard()))

  const answer = (changes: Partial<TypedLink>) => dialog.answer({ ...link, ...changes })

  return { page: dialog.page, link, look, answer, named: () => void (isNamed.value = true) }
}
