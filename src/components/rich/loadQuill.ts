import type Quill from 'quill'
import type { StyleAttributor } from 'parchment'
import { late } from '@/kit/late'

/** What a text keeps when it is edited. Frames and formulas of others aren't drawn anywhere in the app. */
export const formats =
  'bold italic underline strike header list indent align link color background size font script blockquote code code-block image'.split(
    ' ',
  )

/** The editor is large; it comes when the first text is edited. */
export const loadQuill = late(async (): Promise<typeof Quill> => {
  const [{ default: Editor, Parchment }, { KeepsWideBlanks }] = await Promise.all([
    import('quill'),
    import('./wideBlanks'),
    import('quill/dist/quill.core.css'),
  ])
  // written into the text itself, so that it stands right wherever the text is drawn; "left" is a choice like the others
  const align: StyleAttributor = new Parchment.StyleAttributor('align', 'text-align', {
    scope: Parchment.Scope.BLOCK,
    whitelist: ['left', 'center', 'right', 'justify'],
  })
  Editor.register(align, true)
  Editor.register('modules/clipboard', KeepsWideBlanks, true)
  return Editor
})
