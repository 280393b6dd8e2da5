import type { default as Markdown } from 'markdown-it'

let library: Promise<InstanceType<typeof Markdown>> | undefined

/** Tags in the text are text. */
export async function drawMarkdown(text: string): Promise<string> {
  library ??= import('markdown-it').then(({ default: Library }) => new Library({ linkify: true, breaks: true }))
  return (await library).render(text)
}
