import type { default as Markdown } from 'markdown-it'
import { late } from '@/kit/late'

export interface DrawOptions {
  /** The text comes from a program that also writes HTML. Its plain tags count; else tags in the text are text. */
  html?: boolean
  /** More of the text is still coming: a mark stands at its end. */
  cursor?: boolean
}

/** Tags that format and can do nothing else. They are drawn without their attributes. */
const PLAIN_TAGS =
  /^(?:br|hr|p|div|span|b|strong|i|em|u|s|del|sub|sup|small|mark|kbd|code|pre|blockquote|ul|ol|li|h[1-6]|table|thead|tbody|tr|th|td|details|summary)$/i
const escaped = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;')
/** As it was written, for as long as what draws it can't be had. */
export const undrawn = (text: string) => escaped(text).replaceAll('\n', '<br>')
const plainTags = (html: string) =>
  html.replace(/<(\/?)([a-z][a-z\d]*)\b[^>]*>/gi, (tag, end: string, name: string) =>
    PLAIN_TAGS.test(name) ? `<${end}${name}>` : escaped(tag),
  )

type Library = InstanceType<typeof Markdown>
const loadLibrary = late(() => import('markdown-it'))
const loadCode = late(() => import('./codeBlocks'))
const libraries = new Map<boolean, Library>()

async function libraryFor(html: boolean): Promise<Library> {
  if (libraries.has(html)) return libraries.get(html)!
  const { default: Library } = await loadLibrary()
  const library = new Library({ linkify: true, breaks: true, html })
  const { rules } = library.renderer
  rules.html_inline = rules.html_block = (tokens, index) => plainTags(tokens[index]!.content)
  libraries.set(html, library)
  return library
}

const CURSOR = '<span class="cursor">|</span>'
/** Nothing that anybody types. It takes the place of the cursor while the text is read. */
const END = '\uE0FF'
const FENCE = '```'

export async function drawMarkdown(text: string, { html = false, cursor = false }: DrawOptions = {}): Promise<string> {
  const library = await libraryFor(html)
  if (text.includes(FENCE)) library.renderer.rules.fence = (await loadCode()).drawCode
  if (!cursor) return library.render(text)
  // a code block would take the cursor in
  const isCode = text.split(FENCE).length % 2 === 0 || text.trimEnd().endsWith(FENCE)
  return isCode ? library.render(text) + CURSOR : library.render(`${text} ${END}`).replace(END, CURSOR)
}
