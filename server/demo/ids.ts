import { createHash } from 'node:crypto'

/** Ids of the demo team stay the same in every new data folder, so that tests and pictures can name them. */
export function demoId(classCode: string, name: string) {
  const hash = createHash('sha256').update(`${classCode} ${name}`).digest('hex')
  return `${classCode}@${hash.slice(0, 24)}_${hash.slice(24, 48)}`
}
