const ROOT = '/pages/apps/'

function optionsOf(query: string) {
  const options: Record<string, unknown> = Object.fromEntries(new URLSearchParams(query.replaceAll('+', '%2B')))
  if (typeof options.body === 'string') {
    try {
      options.body = JSON.parse(options.body)
    } catch {
      // no record: the page gets the text as it came
    }
  }
  return options
}

/**
 * The route and the load options of an address. Callers write it absolute ("/pages/apps/…") or relative to the page in
 * front ("./FrmX", "../dialogs/DlgY", "FrmX"). `body` is a record written as JSON.
 */
export function resolveUrl(url: string, front = ROOT) {
  const [, path = '', query = ''] = /^([^?]*)\??(.*)$/s.exec(url) ?? []
  const absolute = path.startsWith(ROOT.slice(1)) ? `/${path}` : path
  return { route: new URL(absolute, `http://app${front}`).pathname, options: optionsOf(query) }
}

/** "auth/pages/FrmLogin" of "/pages/apps/auth/pages/FrmLogin", as the page table names it. */
export const tableName = (route: string) => route.slice(ROOT.length)

/** The component's name is the last part of its route. */
export const componentName = (route: string) => route.slice(route.lastIndexOf('/') + 1)
