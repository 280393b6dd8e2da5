import { onPhone } from './phone'
import { needTap } from './tap'

const plugin = () => import('@capacitor/clipboard')

/** True only where reading asks nobody anything; browsers without this permission always ask, or show a button. */
async function mayRead(): Promise<boolean> {
  try {
    const permission = await navigator.permissions.query({ name: 'clipboard-read' as PermissionName })
    return permission.state === 'granted'
  } catch {
    return false
  }
}

/** Browsers hide the clipboard from pages without a certificate, but not from what is selected. */
function copyByHand(text: string) {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  field.style.cssText = 'position:fixed;top:0;opacity:0'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (!isCopied) throw new Error('复制失败')
}

export const clipboard = {
  /** Empty where nothing may be read, so that coming back to the app never brings up a question. */
  async read(): Promise<string> {
    try {
      if (onPhone) return (await (await plugin()).Clipboard.read()).value ?? ''
      return (await mayRead()) ? await navigator.clipboard.readText() : ''
    } catch {
      return ''
    }
  },
  /** Rejects without a reason when somebody who has to tap once more doesn't want to. */
  async write(text: string): Promise<void> {
    if (onPhone) return (await plugin()).Clipboard.write({ string: text })
    await needTap('可以复制了', '复制')
    if (navigator.clipboard) await navigator.clipboard.writeText(text)
    else copyByHand(text)
  },
  /** Takes away what was used up, where that needs no tap. */
  async clear(): Promise<void> {
    if (onPhone) await (await plugin()).Clipboard.write({ string: '' })
    else await navigator.clipboard?.writeText('')
  },
}
