import { onPhone } from '@/kit/phone'
import { defaultRoot } from '@/services/gateway'

/**
 * Where a team server may be: where the app came from, on this computer, and there as Android's emulator sees it. On a
 * phone "this computer" is the phone itself, so there only the address that the app was built for is left.
 */
const hosts = [
  new URL('/', defaultRoot()).href,
  ...(onPhone ? [] : ['http://localhost:8080/', 'http://10.0.2.2:8080/']),
]
const below = (path: string, count: number) => [...new Set(hosts)].slice(0, count).map(host => host + path)

/** The addresses that can be chosen, by the key under which the choice is stored. */
export const serverAddresses = [
  { key: 'rootUrl', title: '服务地址', choices: below('h5/service/', 3) },
  { key: 'desktopUrlRoot', title: 'web版地址', choices: below('', 2) },
  { key: 'aiRoot', title: 'ai地址', choices: below('h5/ai/', 2) },
] as const
