/*
 * Draws a share on the canvas with a code that leads to it, and lets the owner hand it on, save,
 * edit or end it. One reactive copy of the share feeds the drawing, the settings dialog and the
 * server call, so an edit is assigned to it first, then stored, then drawn. The canvas has to
 * exist before anything is drawn, which is why the first drawing waits for mounting.
 */
import { onMounted, reactive, type ShallowRef } from 'vue'
import { dispatch } from '@/app/actions'
import { app } from '@/app/config'
import { clipboard } from '@/kit/clipboard'
import { localFiles } from '@/kit/localFiles'
import type { PageHandle } from '@/kit/pages/types'
import { canvasFile } from '@/kit/pictures'
import { systemShare } from '@/kit/systemShare'
import { actionSheet, hideLoading, modal, showLoading, toast } from '@/kit/voices'
import { disableShare, type ShareRecord } from '@/model/shares'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { drawPoster } from './drawPoster'
import { settingsOf } from './posterRules'

const { DC, forceAssignTo, getPageInfo, qnLogs, uiService, viewService } = $utils

/** What a share leads to, for its picture. */
interface Source {
  iconImageUrl?: string
  logo?: string
  avatar?: string
}

/** A share as a poster, and what its owner does with it. */
export function useSharePoster(page: PageHandle, canvas: Readonly<ShallowRef<HTMLCanvasElement | null>>) {
  const { object, vars } = getPageInfo(page.options) ?? {}
  // A shallow copy: setting a field here doesn't change the opener's object.
  const share = reactive({ ...object }) as unknown as ShareRecord
  const source = (vars?.source ?? DC.getSubject()) as Source
  const logo = source.iconImageUrl || source.logo || source.avatar
  const text = `${uiService.getGlobalSetting('downloadUrl') || app.downloadPage}?s=${share.idCode}`

  let turn = 0
  let drawing = Promise.resolve()
  function draw() {
    // Drawings wait for pictures and may overtake each other. If an edit starts turn 3 while turn
    // 2 is still loading, 2 !== 3 makes the older one stop before it touches the canvas.
    const mine = ++turn
    drawing = drawPoster(canvas.value!, { share, text, logo }, () => mine !== turn)
    return drawing
  }
  onMounted(async () => {
    if (!share.idCode) return
    showLoading('生成中...')
    await draw().then(hideLoading, showFailure)
  })

  /** A poster that is still being drawn is waited for. */
  async function save() {
    if ((await dispatch('apps/common/requestPermissions', ['android.permission.WRITE_EXTERNAL_STORAGE'])) !== 1) return
    try {
      // Rejects if that drawing failed, so no file is made from it.
      await drawing
      await localFiles.open(await canvasFile(canvas.value!), `${share.title || 'Vantrel'}.png`)
      toast('图片已经保存到您的相册')
    } catch (error) {
      qnLogs.log('保存图片失败', error)
    }
  }

  const ways = [
    { name: '复制', go: () => clipboard.write(text).then(() => toast('链接已复制')) },
    ...(systemShare.isThere()
      ? [{ name: '更多', go: () => systemShare.open({ title: share.title, text: share.summary, url: text }) }]
      : []),
  ]
  async function hand() {
    // The sheet's items stand in the order of ways, so its answer serves as the index; one outside
    // the list gives undefined, and nothing happens.
    const way = ways[await actionSheet({ items: ways.map(({ name }) => name) })]
    await way?.go().catch((error: unknown) => qnLogs.log('分享', error))
  }

  async function keep(edited: ShareRecord) {
    forceAssignTo(share, edited)
    try {
      await dispatch('apps/common/setShareSettings', { object: share, vars: share })
      await draw()
    } catch (error) {
      showFailure(error)
    }
  }
  const edit = () =>
    uiService.showDialog(
      page,
      { size: 'middle', title: '分享码设置' },
      {
        object: { ...share, settings: settingsOf(share) } as ShareRecord,
        view: { viewPath: 'user/dialogs/settings/DlgShareSettings' },
        events: { confirm: keep },
      },
    )

  async function end() {
    const content = '作废后老的邀请码不可用，可生成新的邀请码'
    if (!(await modal({ title: '确认要作废？', content })).confirm) return
    try {
      await uiService.executeBffAction(disableShare, { object: { idCode: share.idCode } })
      // Reached only once the server call has succeeded; after a failure the dialog stays open.
      await viewService.closeDialog(page)
    } catch (error) {
      showFailure(error)
    }
  }

  return { share, hand, save, edit, end }
}
