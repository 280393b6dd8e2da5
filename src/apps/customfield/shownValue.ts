import type { FieldDefine } from '@/model/forms'

/**
 * What a table shows of one value.
 *
 * | type          | shown                                                                            |
 * |---------------|----------------------------------------------------------------------------------|
 * | checkbox      | the labels of all that were ticked                                               |
 * | select        | the label of the one that was chosen; what is no choice (any more) as it is      |
 * | any other     | as it is                                                                         |
 */
export function getShowValue({ type, option }: FieldDefine, value: unknown): string {
  if (!value) return ''
  const { inputOptions } = option ?? {}
  if (type === 'checkbox') {
    const ticked = Array.isArray(value) ? value.map(String) : []
    const labels = inputOptions?.filter(choice => ticked.includes(String(choice.value))).map(({ label }) => label)
    return labels?.join(', ') ?? ''
  }
  const chosen = type === 'select' && inputOptions?.find(choice => String(choice.value) === String(value))
  return chosen ? chosen.label : Array.isArray(value) ? value.join(', ') : String(value)
}
