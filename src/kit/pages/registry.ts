import type { Component } from 'vue'
import type { PageRow, PageTable, ViewFiles } from './types'
import { tableName } from './url'

const rows = new Map<string, PageRow>()
const files = new Map<string, () => Promise<unknown>>()
const loaded = new Map<string, Component>()

/** Makes pages known by their rows, and pages, dialogs and cards by their files. */
export function registerPages(table: PageTable, views: ViewFiles) {
  for (const [name, row] of Object.entries(table)) rows.set(name, row)
  for (const [file, load] of Object.entries(views)) files.set(file.replace(/^\/src|\.vue$/g, ''), load)
}

export const rowOf = (route: string) => rows.get(tableName(route))

/** The component at "/pages/apps/<app>/(pages|dialogs|cards)/…/<Name>", or undefined when there is no such file. */
export function loadView(path: string): Promise<Component> | undefined {
  return files
    .get(path)?.()
    .then(module => {
      const { default: view } = module as { default: Component }
      loaded.set(path, view)
      return view
    })
}

/** What was loaded before is at hand without a moment's wait, in which an empty page would be drawn. */
export const loadedView = (path: string) => loaded.get(path)

export const hasView = (path: string) => files.has(path)

export const isPage = (route: string) => !!rowOf(route) && hasView(route)
