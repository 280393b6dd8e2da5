import { onPhone } from '@/kit/phone'
import { modal } from '@/kit/voices'
import { settingKeyHelpers } from '../settingKeys'

const key = () => settingKeyHelpers.getSettingKey_person('unsent_files')
/** Each tab of a browser has its own. An app has one window, and forgets that storage when it is ended. */
const place = () => (onPhone ? localStorage : sessionStorage)

/** Names what goes with the app if it is ended now. */
export function noteUnsent(names: string[]) {
  try {
    if (names.length) place().setItem(key(), JSON.stringify(names))
    else place().removeItem(key())
  } catch {
    // a full or refused storage holds up no file
  }
}

/** The last one may have arrived without an answer, so its user is asked to look. */
export function tellUnsent() {
  let names: string[] = []
  try {
    names = JSON.parse(place().getItem(key()) ?? '[]') as string[]
  } catch {
    return
  }
  noteUnsent([])
  if (names.length)
    void modal({ content: `以下附件可能未上传，请检查后重新添加：${names.join('、')}`, showCancel: false })
}
