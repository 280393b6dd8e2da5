/** A template's description is a plain text, or the JSON text of a list whose first element holds HTML. */
export function templateText(remark = ''): string {
  if (!remark.startsWith('[')) return remark
  try {
    return (JSON.parse(remark) as { content?: string }[])[0]?.content ?? ''
  } catch {
    return ''
  }
}
