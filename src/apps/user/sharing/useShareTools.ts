import { dispatch } from '@/apps/actions'
import { clipboard } from '@/kit/clipboard'
import { localFiles } from '@/kit/localFiles'
import type { PageHandle } from '@/kit/pages/types'
import { storage } from '@/kit/storage'
import { systemShare } from '@/kit/systemShare'
import { actionSheet, modal, toast } from '@/kit/voices'
import { COPIED_SHARE, disableShare } from '@/model/shares'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'

const { qnLogs, uiService } = $utils

/** A share as it is handed on. */
interface SharedLink {
  idCode: string
  /** what its code says */
  text: string
  title: string
  summary: string
}

interface Shown {
  link(): SharedLink
  /** as a local file */
  picture(): Promise<string>
}

/** What a page that shows a share's code offers. */
export function useShareTools(page: PageHandle, { link, picture }: Shown) {
  async function save() {
    if ((await dispatch('apps/common/requestPermissions', ['android.permission.WRITE_EXTERNAL_STORAGE'])) !== 1) return
    const path = await picture().catch(showFailure)
    if (!path) return
    try {
      await localFiles.save(path, `${link().title || 'Vantrel'}.png`, 'photo')
      toast('图片已经保存到您的相册')
    } catch (error) {
      qnLogs.log('保存图片失败', error)
      toast('保存失败')
    }
  }

  function copy(text: string) {
    storage.set(COPIED_SHARE, text)
    return clipboard.write(text)
  }
  async function hand() {
    const { text, title, summary } = link()
    const ways = [
      { name: '复制', go: () => copy(text).then(() => toast('链接已复制'), showFailure) },
      ...(systemShare.isThere()
        ? [{ name: '更多', go: () => systemShare.open({ title, text: summary, url: text }) }]
        : []),
    ]
    const way = ways[await actionSheet({ items: ways.map(({ name }) => name), cancelText: '取消分享' })]
    await way?.go().catch((error: unknown) => qnLogs.log('分享', error))
  }

  async function end() {
    const content = '作废后老的邀请码不可用，可生成新的邀请码'
    if (!(await modal({ title: '确认要作废？', content })).confirm) return
    try {
      await uiService.executeBffAction(disableShare, { object: { idCode: link().idCode } })
      await page.close()
    } catch (error) {
      showFailure(error)
    }
  }

  return { hand, save, end }
}
