import { textUtils } from './texts'

/** A title that ends where its width does. A Chinese character takes the room of two Latin ones. */
export function cutTitle(title = '', width: number): string {
  const start = textUtils.subByteString(title, width)
  return start.length < title.length ? `${start}...` : start
}
