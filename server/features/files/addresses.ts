import { ATTACHMENT_LOCKED } from '@/model/eventClasses'
import type { Attachment } from '@/model/events'
import { isClass } from '@/model/objects'
import type { PreviewSize } from '../../previews'
import { addressOf, type StoredFile } from '../../storage'
import type { TeamServer } from '../../teamServer'

export const FILES = '/h5/service/files/'
export const urlOf = (key: string) => FILES + key
const previewUrlOf = (publicName: string, size: PreviewSize) => `${FILES}${publicName}/${size}`

/** Its bytes, whichever copy of the file is meant. Samples of the demo team have none of their own. */
export const storedFor = ({ db }: Pick<TeamServer, 'db'>, { key }: Attachment) =>
  db.get<StoredFile>('SELECT * FROM storedFiles WHERE publicName = ?', key ?? '')

/** What a file's record tells of where it lies: of a locked one only where its preview is. */
export function withAddresses<File extends Attachment>(file: File, stored: StoredFile): File {
  const { publicName, keepOriginal } = stored
  const isPicture = file.fileType === 'image'
  const locked = isClass(file, ATTACHMENT_LOCKED)
  const whole = locked ? '' : urlOf(addressOf(stored))
  const [thumbnail, previewUrl] =
    isPicture && (locked || !keepOriginal)
      ? [previewUrlOf(publicName, 'tile'), previewUrlOf(publicName, 'view')]
      : [isPicture ? whole : '', whole]
  return { ...file, key: publicName, thumbnail, previewUrl }
}
