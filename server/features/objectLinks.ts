import { newIdCode } from '../../src/model/objects'
import { addUrlLink, readPage, URL_LINK } from '../../src/model/objectLinks'
import { answer, refuse } from '../answers'
import { readPageText } from '../pageReader'

/** The link gets its name here. It belongs to nothing until its holder's whole list is saved. */
answer(addUrlLink, ({ vars: { object } }) => {
  if (!/^(https?:\/\/)?[^\s:]+\.[^\s]+$/i.test(object?.src ?? '')) refuse('不是合法的网址，请检查')
  return { idCode: newIdCode(URL_LINK), classCodes: [URL_LINK] }
})

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' }

answer(readPage, async ({ vars }) => {
  const page = await readPageText(vars.url).catch(() => refuse('网页无法访问', 'page.unreachable'))
  const title = /<title[^>]*>([^<]*)<\/title>/.exec(page)?.[1] ?? ''
  const icon = (page.match(/<link\b[^>]*>/g) ?? [])
    .map(tag => /icon.*?href=["']([^"']*)["']/.exec(tag)?.[1])
    .find(Boolean)
  return {
    title: title.replace(/&(#?\w+);/g, (all, name: string) => entities[name] ?? all).trim(),
    icon: icon ? new URL(icon.split('?')[0]!.trim(), vars.url).href : '',
  }
})
