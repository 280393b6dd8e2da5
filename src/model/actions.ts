import type { aliases, views } from '@/apps/views'

type Address = keyof typeof views | keyof typeof aliases
/** Where the app has a page, dialog or card. */
export type ViewPath = Address | `apps/${Address}`

/** One executable action of a server-defined menu, or of a page's own bar. */
export interface ActionRecord {
  functionCode?: string
  /** `FunctionType`; 0 a command that the showing component runs itself, -1 a sub-menu made by the component */
  functionType?: number | string
  name?: string
  title?: string
  text?: string
  /** an icon-font character, see the icon table */
  icon?: string
  order?: number
  group?: string
  enabled?: boolean
  enable?: boolean
  visible?: boolean
  actionCode?: string
  activityCode?: string
  actionPath?: string
  objectExpression?: unknown
  conditionExpression?: unknown
  paramCode?: string
  executedLabel?: string
  operation?: string
  defaultParameters?: Record<string, unknown> & { view?: ViewRecord }
  clientOptions?: Record<string, unknown> & {
    menuGroup?: string
    headAction?: string
    customHeader?: { viewPath: ViewPath }
  }
  output?: Record<string, unknown>
  subActions?: ActionRecord[]
  onExecute?: (params?: unknown) => unknown
}

/** Where an object can be shown: a page, dialog or card path with its options. */
export interface ViewRecord {
  viewPath?: ViewPath
  viewCode?: string
  /** the name under which a list asks for its commands */
  code?: string
  title?: string
  output?: Record<string, unknown> & {
    enterField?: string
    reddotActionPath?: string
    viewImpl?: QueryTemplate
    classCodes?: string[]
  }
  clientOptions?: Record<string, unknown> & {
    title?: string
    customHeader?: { viewPath: ViewPath }
    headAction?: ActionRecord | string
  }
  routeType?: string
}

/** A reference to a query template, with its named parameters: fixed values or placeholders such as "$object.idCode". */
export interface QueryTemplate {
  templateCode?: string
  params?: Record<string, unknown>
  viewCode?: string
}
