import { join } from 'node:path'
import { kindOf } from '@/model/fileKinds'
import { refuse } from '../../answers'
import { isDrawable } from '../../previews'
import type { StoredFile } from '../../storage'
import type { TeamServer } from '../../teamServer'
import { once } from '../../upgrades'
import { FILES } from './addresses'

/** The app cuts them to 600 by 600. A list draws dozens at once. */
const MOST_PIXELS = 4_000_000
const UPLOADED = new RegExp(`^${FILES}([\\w-]+)(?:/(tile|view))?$`)
const OF_THE_APP = /^\/static\/imgs\/[\w/-]+\.\w+$/

/**
 * What everybody sees beside a name is a picture that somebody has uploaded, or one of the app's own. One on another server
 * would tell that server who is here, when and from where.
 */
export async function checkOwnPicture({ db, files }: TeamServer, address: string) {
  if (!address || OF_THE_APP.test(address)) return
  const [, name, preview] = UPLOADED.exec(address) ?? []
  const file = db.get<StoredFile>(
    `SELECT * FROM storedFiles WHERE size IS NOT NULL
      AND (address = ?1 OR publicName = ?1 OR (address IS NULL AND key = ?1))`,
    name ?? '',
  )
  const isPicture = !!file && kindOf(file.filename) === 'image'
  const most = preview ? undefined : MOST_PIXELS
  if (!isPicture || !(await isDrawable(join(files, file.key), most))) refuse('请上传图片')
}

once('pictures of other servers', ({ db }) => {
  for (const [table, column] of [
    ['users', 'avatar'],
    ['events', 'icon'],
  ])
    db.run(`UPDATE ${table} SET ${column} = '' WHERE ${column} LIKE '%//%' OR ${column} LIKE 'data:%'`)
})
