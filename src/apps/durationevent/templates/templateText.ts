import { firstItem } from '@/model/richText'

/** A template's description as HTML: it is a plain text, or one with formats. */
export const templateText = (remark = '') => (remark.startsWith('[') ? (firstItem(remark)?.content ?? '') : remark)
