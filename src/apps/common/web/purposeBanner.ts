import type { PermissionRow } from '../device/permissionTable'
import './purposeBanner.css'

/** Says why the app asks, above the phone's own question. Returns how to take it away again. */
export function showPurposes(rows: PermissionRow[]): () => void {
  const groups = new Map(rows.map(row => [row.group, row]))
  if (!groups.size) return () => {}
  const banner = Object.assign(document.createElement('div'), { id: 'per-modal' })
  for (const { title, content } of groups.values()) {
    const card = document.createElement('section')
    for (const [tag, text] of [
      ['h2', title],
      ['p', content],
    ] as const)
      card.append(Object.assign(document.createElement(tag), { textContent: text }))
    banner.append(card)
  }
  document.body.append(banner)
  return () => banner.remove()
}
