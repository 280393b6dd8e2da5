import type { Component } from 'vue'
import { needed } from '../late'
import type { PageRow, PageTable, ViewTable } from './types'
import { tableName } from './url'

const rows = new Map<string, PageRow>()
const views = new Map<string, ViewTable[string]>()
const loaded = new Map<string, Component>()

/** Makes pages known by their rows, and pages, dialogs and cards by their addresses and former ones. */
export function registerPages(table: PageTable, known: ViewTable, aliases: Record<string, string> = {}) {
  for (const [name, row] of Object.entries(table)) rows.set(name, row)
  for (const [name, load] of Object.entries(known)) views.set(name, load)
  for (const [former, name] of Object.entries(aliases)) views.set(former, known[name])
}

export const rowOf = (route: string) => rows.get(tableName(route))

const fetchView = async (path: string, load: () => Promise<unknown>) => {
  const { default: view } = (await load()) as { default: Component }
  loaded.set(path, view)
  return view
}

/** The component at "/pages/apps/<address>", or undefined when nothing is drawn there. */
export function loadView(path: string): Promise<Component> | undefined {
  const load = views.get(tableName(path))
  return load && needed(() => fetchView(path, load))
}

/** Before anybody wants it. Whether it came shows once somebody does. */
export async function readViewAhead(path: string) {
  const load = views.get(tableName(path))
  if (load) await fetchView(path, load).catch(() => undefined)
}

/** What was loaded before is at hand without a moment's wait, in which an empty page would be drawn. */
export const loadedView = (path: string) => loaded.get(path)

export const hasView = (path: string) => views.has(tableName(path))

export const isPage = (route: string) => !!rowOf(route) && hasView(route)
