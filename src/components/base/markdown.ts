import type { default as Markdown } from 'markdown-it'
import { ownPicture } from '@/kit/assets'
import { late } from '@/kit/late'
import { markdownReader } from '@/model/markdown'
import { escaped } from '@/model/richText'

export interface DrawOptions {
  /** The text comes from a program that also writes HTML. Its plain tags count; else tags in the text are text. */
  html?: boolean
  /** People write it: only what can't be meant otherwise is a mark. */
  said?: boolean
  /** More of the text is still coming: a mark stands at its end. */
  cursor?: boolean
}

/** As it was written, for as long as what draws it can't be had. */
export const undrawn = (text: string) => escaped(text).replaceAll('\n', '<br>')

type Library = InstanceType<typeof Markdown>
const loadLibrary = late(() => import('markdown-it'))
const loadCode = late(() => import('./codeBlocks'))
const loadWritten = late(() => import('./writtenByPeople'))
const libraries = new Map<string, Library>()

const KNOWN_ROOM = 2
/** A number of many digits gets the room that it needs before its list. */
const drawList: Library['renderer']['rules'][string] = (tokens, index, options, _env, self) => {
  const list = tokens[index]!
  const end = tokens.findIndex((token, at) => at > index && token.level === list.level && token.nesting < 0)
  const items = tokens
    .slice(index, end)
    .filter(({ type, level }) => type === 'list_item_open' && level === list.level + 1)
  const last = Number(items[0]?.info) + items.length - 1
  const digits = Math.max(...[last, ...items.map(({ info }) => info)].map(number => String(number).length))
  if (digits > KNOWN_ROOM) list.attrSet('style', `padding-left: ${digits + 1.5}ch`)
  return self.renderToken(tokens, index, options)
}

async function libraryFor({ html = false, said = false }: DrawOptions): Promise<Library> {
  const kind = said ? 'said' : String(html)
  if (libraries.has(kind)) return libraries.get(kind)!
  const { default: Library } = await loadLibrary()
  const isShown = (picture: string) => !!ownPicture(picture)
  const library = markdownReader(Library, { html, preset: said ? 'zero' : 'default', isShown })
  if (said) (await loadWritten()).readAsWritten(library)
  library.renderer.rules.ordered_list_open = drawList
  libraries.set(kind, library)
  return library
}

const CURSOR = '<span class="cursor">|</span>'
/** Nothing that anybody types. It takes the place of the cursor while the text is read. */
const END = '\uE0FF'
const FENCE = '```'

export async function drawMarkdown(text: string, options: DrawOptions = {}): Promise<string> {
  const { cursor } = options
  const library = await libraryFor(options)
  if (text.includes(FENCE)) library.renderer.rules.fence = (await loadCode()).drawCode
  if (!cursor) return library.render(text)
  // a code block would take the cursor in
  const isCode = text.split(FENCE).length % 2 === 0 || text.trimEnd().endsWith(FENCE)
  return isCode ? library.render(text) + CURSOR : library.render(`${text} ${END}`).replace(END, CURSOR)
}
