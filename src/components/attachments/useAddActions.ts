import { dispatch } from '@/apps/actions'
import { media, type PickedFile } from '@/kit/media'
import { navigateTo } from '@/kit/pages'
import type { Attachment } from '@/model/events'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { AddAction, VoiceNote } from './options'

const { DC } = $utils
const DIALOGS = '/pages/apps/durationevent/dialogs/'

const MOST_PICTURES = 9

interface FileList {
  room(): number
  addItems(files: PickedFile[], more?: object): unknown
  addRecent(attachments: Attachment[]): Promise<unknown>
}

/** Where files come from: one way each, in the order in which they are offered. */
export function addActions({ room, addItems, addRecent }: FileList): AddAction[] {
  const addVoice = ({ tempFilePath, recLength, filesize, name }: VoiceNote) =>
    tempFilePath &&
    addItems([{ path: tempFilePath, name, size: filesize }], {
      fileType: DC.FileTypeStr_Voice,
      remark: JSON.stringify({ recLength }),
    })
  const open = (page: string, events: Record<string, (data: never) => unknown>) =>
    navigateTo({ url: DIALOGS + page, events: events as Record<string, (data: unknown) => unknown> })

  const ways: [code: string, title: string, icon: string, add: () => Promise<unknown>][] = [
    [
      'addImage',
      '图片',
      'e6d9',
      async () => {
        // a list with a limit of its own says so itself
        const count = room() === Infinity ? MOST_PICTURES : Infinity
        return addItems((await dispatch('apps/common/chooseImage', { count, sizeType: ['original'] })).tempFiles)
      },
    ],
    ['addVideo', '视频', 'e677', async () => addItems([await dispatch('apps/common/chooseVideo')])],
    ['addVoice', '语音', 'e6cb', () => open('media/DlgVoice', { done: addVoice })],
    ['addFile', '文件', 'e679', async () => addItems(await media.pick({ kind: 'file', count: Infinity }))],
    [
      'addRecentAttachment',
      '最近浏览',
      'e6b6',
      () =>
        open('DlgSelectAttachments', {
          confirm: ({ attachments }: { attachments: Attachment[] }) => addRecent(attachments).catch(showFailure),
        }),
    ],
  ]
  return ways.map(([functionCode, title, icon, add]) => ({
    functionCode,
    title,
    icon,
    execute: () => add().catch(showFailure),
    ...(functionCode === 'addVoice' && { addVoice }),
  }))
}
