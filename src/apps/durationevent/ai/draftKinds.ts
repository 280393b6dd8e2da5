import type { AIContext, DraftInputs, DraftKind } from '@/model/aiDrafts'

interface KindOfDraft {
  /** what stands behind a field's name */
  mark: string
  /** the names of the fields that this kind has */
  title?: string
  context?: string
  options?: string
  /** a project may be chosen that the draft follows */
  hasSample?: boolean
  /** contents may be chosen that the draft refers to */
  hasReferences?: boolean
  /** the result is shown as it will stand, and can't be corrected */
  isDrawn?: boolean
  saved: (keyof DraftInputs)[]
  /** what is missing before a draft can be made */
  missing(context: Partial<AIContext>): string | false
}

export const draftKinds: Record<DraftKind, KindOfDraft> = {
  wbs: {
    mark: ':',
    title: '标题',
    context: '说明',
    hasSample: true,
    hasReferences: true,
    saved: ['title', 'context', 'selectedContentLinks', 'addition', 'sample'],
    missing: ({ title, context }) => !title && !context && '请输入标题或说明中任何一项',
  },
  result: {
    mark: '',
    title: '扩写主题',
    context: '原有内容',
    options: '可参考项',
    isDrawn: true,
    saved: ['title', 'context', 'addition'],
    missing: ({ title }) => !title && '请输入分析主题',
  },
  checkList: {
    mark: ':',
    hasReferences: true,
    saved: ['selectedContentLinks', 'addition'],
    missing: () => false,
  },
}

/** Where the object stands and what it belongs to, for reading. A field with an input isn't among them. */
export const givenRows = ({ path, rootContext, taskTitle, taskContext }: Partial<AIContext>, kind: DraftKind) =>
  [
    { name: '所在路径', text: path },
    { name: '项目概况', text: rootContext },
    ...(kind === 'wbs'
      ? []
      : [
          { name: '任务标题', text: taskTitle },
          { name: '任务说明', text: taskContext },
        ]),
  ].filter(({ text }) => text)

/** A wish that was tapped stands below the ones that are there. */
export const withWish = (addition: string, wish: string) => (addition ? `${addition}\n${wish}` : wish)
