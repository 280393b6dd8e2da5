import { onPhone } from './phone'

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
  async write(text: string): Promise<void> {
    if (onPhone) await (await plugin()).Clipboard.write({ string: text })
    else if (navigator.clipboard) await navigator.clipboard.writeText(text)
    else copyByHand(text)
  },
}
