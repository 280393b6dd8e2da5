import { dispatch } from '@/apps/actions'
import { switchTab } from '@/kit/pages'
import { actionSheet, hideLoading, modal } from '@/kit/voices'
import { $utils } from '@/services'

interface Space {
  idCode: string
  name: string
}

/** The workspace in which something new is made. Who has only one isn't asked. */
export async function selectSpace(): Promise<Space> {
  if (!$utils.QNUserCache.areTeamsKnown) await dispatch('apps/user/initTeams')
  const spaces = $utils.QNUserCache.teams
    .filter(({ actived }) => actived)
    .map(({ idCode, name }): Space => ({ idCode, name }))
  if (spaces.length === 1) return spaces[0]!
  hideLoading()
  if (!spaces.length) {
    await teamRegister({ content: '还没有工作间,立即建立?' })
    return Promise.reject()
  }
  const items = spaces.map(({ name }) => name)
  return spaces[await actionSheet({ title: '请选择归属', items, color: '#008AFF' })] ?? Promise.reject()
}

/** Leads to the page on which a workspace is made. */
export async function teamRegister({ content }: { content?: string } = {}): Promise<void> {
  const goThere = async () => {
    await switchTab('/pages/apps/user/pages/FrmMineC')
    // its reader may have scrolled away from there before
    document.querySelector('.workspaces')?.scrollIntoView({ block: 'nearest' })
  }
  if (!content) return goThere()
  void modal({ title: '询问', content }).then(({ confirm }) => (confirm ? goThere() : undefined))
}
