import { ATTACHMENT_LOCKED } from '../../../src/model/eventClasses'
import type { Attachment } from '../../../src/model/events'
import { isClass } from '../../../src/model/objects'
import { publicName, type PreviewSize } from '../../previews'
import type { StoredFile } from '../../storage'
import type { TeamServer } from '../../teamServer'

export const FILES = '/h5/service/files/'
export const urlOf = (key: string) => FILES + key
const previewUrlOf = (key: string, size: PreviewSize) => `${FILES}${publicName(key)}/${size}`

/** Its bytes, whichever copy of the file is meant. Samples of the demo team have none of their own. */
export const storedFor = ({ db }: Pick<TeamServer, 'db'>, { key }: Attachment) =>
  db.get<StoredFile>('SELECT * FROM storedFiles WHERE publicName = ?', key ?? '')

/** What a file's record tells of where it lies: of a locked one only where its preview is. */
export function withAddresses<File extends Attachment>(file: File, { key, keepOriginal }: StoredFile): File {
  const isPicture = file.fileType === 'image'
  const locked = isClass(file, ATTACHMENT_LOCKED)
  const whole = locked ? '' : urlOf(key)
  const [thumbnail, previewUrl] =
    isPicture && (locked || !keepOriginal)
      ? [previewUrlOf(key, 'tile'), previewUrlOf(key, 'view')]
      : [isPicture ? whole : '', whole]
  return { ...file, key: publicName(key), thumbnail, previewUrl }
}
