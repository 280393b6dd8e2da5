import type { Delta } from 'quill'
import type { RichItem } from '@/model/richText'
import { formats, loadQuill } from './loadQuill'
import { readText, showText } from './quillText'

/** Pictures count as one character each, as in the document's places. */
const plain = ({ ops }: Delta) => ops.map(({ insert }) => (typeof insert === 'string' ? insert : '\uFFFC')).join('')
const isSame = (one: Delta, other: Delta) => JSON.stringify(one.ops) === JSON.stringify(other.ops)

/** The places of a text between its first and its last change. */
function changedPart(change: Delta): [from: number, to: number] {
  let place = 0
  let from = Infinity
  let to = 0
  for (const { retain = 0, delete: gone = 0, attributes, insert } of change.ops) {
    const length = Number(retain) + gone
    if (insert !== undefined || gone || attributes) [from, to] = [Math.min(from, place), Math.max(to, place + length)]
    place += length
  }
  return [from, to]
}

const SENTENCE_END = /[。！？；.!?;]/

/** Both changes, or both versions one below the other where they are about the same sentence. */
function joined(begun: Delta, mine: Delta, theirs: Delta): Delta {
  if (isSame(mine, theirs) || isSame(mine, begun)) return theirs
  if (isSame(theirs, begun)) return mine
  const [myChange, theirChange] = [begun.diff(mine), begun.diff(theirs)]
  const [[from, to], [theirFrom, theirTo]] = [changedPart(myChange), changedPart(theirChange)]
  const between = plain(begun).slice(Math.min(to, theirTo), Math.max(from, theirFrom))
  if (SENTENCE_END.test(between)) return theirs.compose(theirChange.transform(myChange, true))
  return theirs.concat(mine)
}

/** Lines that were put in between two others, and the start of the line that was there. */
function startOfLine(text: string, change: Delta, place: number) {
  const from = change.transformPosition(place, true)
  const added = text.slice(from, change.transformPosition(place))
  return { from, line: from + added.lastIndexOf('\n') + 1 }
}

/** Line by line, so that nobody reads a sentence that nobody wrote. */
function mergeLines(begun: Delta, mine: Delta, theirs: Delta): Delta {
  const text = plain(begun)
  const sides = [mine, theirs].map(document => {
    const [words, change] = [plain(document), begun.diff(document)]
    let done = 0
    return {
      startAt: (place: number) => startOfLine(words, change, place),
      /** lines that were joined or cut in two belong together */
      isWhole: (place: number) => place <= done || words[place - 1] === '\n',
      take(place: number) {
        const part = document.slice(done, place)
        done = Math.max(done, place)
        return part
      },
    }
  })
  let merged = begun.slice(0, 0)
  let taken = 0
  const add = (place: number, ends: number[]) => {
    const [my, their] = sides.map((side, index) => side.take(ends[index]!))
    merged = merged.concat(joined(begun.slice(taken, place), my!, their!))
    taken = place
  }
  for (let place = 0; place <= text.length; place = text.indexOf('\n', place) + 1 || text.length + 1) {
    const starts = sides.map(side => side.startAt(place))
    if (!sides.every((side, index) => side.isWhole(starts[index]!.from))) continue
    add(
      place,
      starts.map(({ from }) => from),
    )
    add(
      place,
      starts.map(({ line }) => line),
    )
  }
  add(text.length, [mine.length(), theirs.length()])
  return merged
}

/** Whoever didn't see that something stood there already wrote it once more, and went on. */
function typedAgain(begun: Delta, mine: Delta, theirs: Delta) {
  const [before, my, their] = [begun, mine, theirs].map(document => plain(document).trim())
  return !before && their && my?.startsWith(their) ? mine : undefined
}

/** One text out of two that began as the same one, with what either has changed in it. */
export async function mergeRich(before: RichItem, mine: RichItem, theirs: RichItem): Promise<RichItem> {
  const Editor = await loadQuill()
  const quill = new Editor(document.createElement('div'), { theme: 'default', formats })
  const [begun, my, their] = [before, mine, theirs].map(item => showText(quill, item))
  quill.setContents(typedAgain(begun!, my!, their!) ?? mergeLines(begun!, my!, their!), 'api')
  return readText(quill)
}
