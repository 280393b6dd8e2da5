import { navigateTo } from '@/kit/pages'
import { DC } from '@/services/dc'

/** Nothing in the app leads to these pages: people come by their addresses. Some are for whoever has signed in. */
const pages = new Map([
  ['FrmAgreement', { needsLogin: false }],
  ['FrmDownload', { needsLogin: false }],
  ['FrmAuth', { needsLogin: true }],
  ['FrmModifyName', { needsLogin: true }],
  ['FrmGetPassword', { needsLogin: true }],
])
const ROOT = '/pages/apps/auth/pages/'

let wanted = ''

/** Opens the page that was asked for over the one that stands, now or once somebody has signed in. */
export function openAddressed() {
  const [, name = ''] = wanted.split(ROOT)
  const page = pages.get(name)
  if (!page || (page.needsLogin && !DC.getSubject().logined)) return
  wanted = ''
  void navigateTo(ROOT + name)
}

export function followAddress(address: string) {
  wanted = address.split('?')[0]!
  openAddressed()
}

/** Before the first page writes its own address over it. */
export const noteAddress = () => void (wanted = location.hash.slice(1).split('?')[0]!)
