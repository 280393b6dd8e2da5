import {
  IconAlignCenter,
  IconAlignJustified,
  IconAlignLeft,
  IconAlignRight,
  IconArrowBackUp,
  IconArrowForwardUp,
  IconBold,
  IconClearFormatting,
  IconH2,
  IconH3,
  IconH4,
  IconIndentDecrease,
  IconIndentIncrease,
  IconItalic,
  IconLink,
  IconList,
  IconListNumbers,
  IconStrikethrough,
  IconUnderline,
} from '@tabler/icons-vue'
import type { EditorOperations } from './QnEditor.vue'
import type { Formats } from './useQuill'

export interface Tool {
  icon: typeof IconBold
  label: string
  /** a format and its value; none for a tool that does something else */
  name?: string
  value?: unknown
  run?(editor: EditorOperations): unknown
  /** left out where there are two rows over the keyboard */
  isRare?: boolean
}

export const tools: Tool[] = [
  { icon: IconBold, label: '加粗', name: 'bold', value: true },
  { icon: IconItalic, label: '斜体', name: 'italic', value: true },
  { icon: IconUnderline, label: '下划线', name: 'underline', value: true },
  { icon: IconStrikethrough, label: '删除线', name: 'strike', value: true },
  { icon: IconH2, label: '二级标题', name: 'header', value: 2 },
  { icon: IconH3, label: '三级标题', name: 'header', value: 3 },
  { icon: IconH4, label: '四级标题', name: 'header', value: 4 },
  { icon: IconListNumbers, label: '编号列表', name: 'list', value: 'ordered' },
  { icon: IconList, label: '项目列表', name: 'list', value: 'bullet' },
  { icon: IconIndentDecrease, label: '减少缩进', name: 'indent', value: '-1' },
  { icon: IconIndentIncrease, label: '增加缩进', name: 'indent', value: '+1' },
  { icon: IconAlignLeft, label: '左对齐', name: 'align', value: 'left' },
  { icon: IconAlignCenter, label: '居中', name: 'align', value: 'center' },
  { icon: IconAlignRight, label: '右对齐', name: 'align', value: 'right' },
  { icon: IconAlignJustified, label: '两端对齐', name: 'align', value: 'justify', isRare: true },
  { icon: IconClearFormatting, label: '清除格式', run: editor => editor.removeFormat() },
  { icon: IconLink, label: '添加链接' },
  { icon: IconArrowBackUp, label: '撤销', run: editor => editor.undo() },
  { icon: IconArrowForwardUp, label: '重做', run: editor => editor.redo() },
]

/** Whether the tool's format holds at the caret. Steps never do. */
export const isActive = ({ name, value }: Tool, active: Formats) =>
  !!name && name !== 'indent' && active[name] === value
