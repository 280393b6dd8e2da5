/**
 * Pages can be enlarged with two fingers. An iPhone would do so by itself whenever a field is tapped, unless the page sets
 * a limit, which its owner's fingers may pass all the same.
 */
export function keepPageSize() {
  if (!/iPhone|iPod/.test(navigator.userAgent)) return
  const viewport = document.querySelector<HTMLMetaElement>('meta[name="viewport"]')
  if (viewport) viewport.content += ', maximum-scale=1'
}
