import type { Handlers, PageHandle } from '@/kit/pages/types'
import type { ViewRecord } from '@/model/actions'
import type { ObjectRecord } from '@/model/objects'
import type { Subject } from './dc'

/** The size record of a dialog: a named size, or its own in pixels. */
export interface DialogConfigure {
  size?: 'small' | 'middle' | 'large'
  width?: number
  height?: number
  title?: string
  routeType?: string
}

/** What an opener passes to a dialog. */
export interface DialogParams {
  view?: ViewRecord
  object?: Partial<ObjectRecord> | null
  vars?: Record<string, unknown>
  tenant?: { idCode?: string } | null
  sender?: PageHandle | null
  options?: { fullScreen?: boolean; center?: boolean; style?: unknown }
  events?: Handlers
}

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each page knows its own variables
type AnyVars = Record<string, any>

/** What a page receives for its load options. */
export interface PageInfo<Vars = AnyVars> {
  subject: Subject
  object?: Partial<ObjectRecord> & Record<string, unknown>
  vars: Vars
  tenant?: { idCode?: string } | null
  sender?: PageHandle | null
  view?: ViewRecord
  views?: ViewRecord[]
  viewIndex?: number
  /** how far its views were scrolled when the user chose another */
  tops?: Record<number, number>
  tag?: string
  configure?: DialogConfigure
  events: Handlers
}

/** The load option under which the service leaves a page its record. */
export const PAGE_INFO = 'pageInfo'

export const getPageInfo = (options?: Record<string, unknown> | null): PageInfo | null =>
  (options?.[PAGE_INFO] as PageInfo | undefined) ?? null

/** "durationevent/dialogs/DlgX", "/pages/apps/durationevent/dialogs/DlgX" and "apps/…" name the same page. */
export const routeOf = (viewPath: string) => `/pages/apps/${viewPath.replace(/^\/?(pages\/)?(apps\/)?/, '')}`

export const loadOptions = (info: PageInfo): Record<string, unknown> => ({ [PAGE_INFO]: info })

/** A copy of what is promised as JSON. Whoever works on the live record doesn't pay for one: it may be a team of thousands. */
export const copiedParams = ({ object, vars, tenant, view }: PageInfo) =>
  JSON.parse(JSON.stringify({ object, vars, tenant, view })) as Partial<PageInfo>
