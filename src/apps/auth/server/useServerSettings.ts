import { reactive, ref } from 'vue'
import { navigateBack } from '@/kit/pages'
import { storage } from '@/kit/storage'
import { actionSheet, toast } from '@/kit/voices'
import { $utils } from '@/services'
import { logout, renewToken } from '@/services/session'
import { serverAddresses } from './serverAddresses'

/** Paths are put behind it as it stands. */
const rootIn = (typed = '') => typed.trim().replace(/[^/]$/, '$&/')

type Address = (typeof serverAddresses)[number]
const stored = (key: string) => storage.get<string>(key) ?? ''

/** Which servers the app talks to. Nothing counts before it is saved. */
export function useServerSettings() {
  const roots = reactive(Object.fromEntries(serverAddresses.map(({ key }) => [key, stored(key)])))
  const isDebug = ref(storage.get<boolean>('isDebug') ?? false)

  async function choose({ key, title, choices }: Address) {
    const chosen = choices[await actionSheet({ title, items: choices })]
    if (chosen) roots[key] = chosen
  }

  async function save() {
    for (const { key } of serverAddresses) roots[key] = rootIn(roots[key])
    if (roots.rootUrl !== stored('rootUrl')) $utils.dataService.leaveServer()
    for (const { key } of serverAddresses) storage.set(key, roots[key])
    storage.set('isDebug', isDebug.value)
    toast('保存成功！')
    // the fresh token that follows is nobody's
    if ($utils.DC.getSubject().logined) return logout()
    void renewToken()
    await navigateBack()
  }
  return { roots, isDebug, choose, save }
}
