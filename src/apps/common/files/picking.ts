import { media, type MediaChoice, type PickedFile } from '@/kit/media'
import { permissions } from '@/kit/permissions'
import { compressPicture } from '@/kit/pictures'
import { actionSheet } from '@/kit/voices'
import { requestPermissions } from '../device/actions'

const sources = [
  { source: 'camera', text: '拍摄', needs: ['android.permission.CAMERA'] },
  {
    source: 'album',
    text: '从相册选择',
    needs: ['android.permission.READ_EXTERNAL_STORAGE', 'android.permission.WRITE_EXTERNAL_STORAGE'],
  },
] as const

/** Rejects without a reason when the user gives up or doesn't allow it. */
export async function pickFrom(source: MediaChoice['source'], choice: Omit<MediaChoice, 'source'>) {
  const { needs } = sources.find(one => one.source === source)!
  if ((await requestPermissions([...needs])) !== 1) return Promise.reject()
  return media.pick({ ...choice, source })
}

/** Asks first whether to take something new. */
export async function choose(choice: Omit<MediaChoice, 'source'>) {
  // known before he has chosen
  void permissions.state('camera')
  const chosen = sources[await actionSheet({ items: sources.map(({ text }) => text) })]
  return chosen ? pickFrom(chosen.source, choice) : Promise.reject()
}

export const compressed = (file: PickedFile) =>
  compressPicture(file.path).then(
    path => ({ ...file, path }),
    () => file,
  )
