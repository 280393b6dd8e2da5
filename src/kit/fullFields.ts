import { toast } from './voices'

/** A field drops what it has no room for, also most of a long text that was pasted, and its writer would send the rest. */
export const tellOfFullFields = () =>
  document.addEventListener('beforeinput', ({ target, data, isComposing }) => {
    if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) || !data || isComposing) return
    const { value, maxLength, selectionStart, selectionEnd } = target
    const length = value.length - ((selectionEnd ?? 0) - (selectionStart ?? 0)) + data.length
    if (maxLength >= 0 && length > maxLength) toast(`内容不能超过${maxLength}字`)
  })
