import { onMounted, reactive } from 'vue'
import { addressIn, type TypedLink } from '@/components/links/typedLink'
import { clipboard } from '@/kit/clipboard'
import { usePage } from '@/kit/pages'
import { modal } from '@/kit/voices'
import { $utils } from '@/services'

const SHORT = 100
const shortAddress = (address: string) => (address.length > SHORT ? `${address.slice(0, SHORT)}...` : address)

/**
 * The link that a dialog edits. Without an address it begins with one that was copied before, if the user likes.
 * `follow` says what a new address changes in the link.
 */
export function useLinkDialog(follow: (link: TypedLink) => () => unknown, end?: RegExp) {
  const { uiService } = $utils
  const page = usePage()
  const link = reactive<TypedLink>({
    title: '',
    src: '',
    remark: '',
    thumbnail: '',
    ...uiService.getPageInfo(page.options)?.vars,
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
  onMounted(() => (link.src ? look() : offerClipboard()))

  function answer(changes: Partial<TypedLink>) {
    page.notice('confirm', { ...link, ...changes })
    void page.close()
  }

  return { link, look, answer }
}
