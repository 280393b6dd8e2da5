import type { PageHandle, Handlers } from '@/kit/pages/types'
import type { QueryTemplate } from '@/model/actions'
import type { VarsOf } from '@/model/codes'
import { DC } from './dc'
import type { Condition } from './gateway'

type Named = { idCode?: string; classCodes?: string[] }

/**
 * What every call to the server and every action takes. `sender` and `events` are live and stay in the app; everything else
 * reaches the server action as it stands.
 */
export interface CallParams<Vars = unknown, Target = Named> {
  object?: Target | null
  vars?: Vars
  tenant?: { idCode?: string } | null
  sender?: PageHandle | null
  events?: Handlers
  /** the app tries by itself, so a call that isn't answered tells nobody */
  quiet?: boolean
  [more: string]: unknown
}

type WithVars<Vars> = Partial<Vars> extends Vars ? { vars?: Vars } : { vars: Vars }
/** What a typed code is called with: `vars` have to be there as soon as one of them can't be missing. */
export type ParamsOf<C> = CallParams<unknown, Named | Record<string, unknown>> & WithVars<VarsOf<C>>

export function toCondition({
  sender: _sender,
  events: _events,
  quiet: _quiet,
  ...condition
}: CallParams = {}): Condition {
  return condition
}

const fields = (path: string, from: unknown) =>
  path.split('.').reduce<unknown>((value, field) => (value as Record<string, unknown> | undefined)?.[field], from)

function fill(value: unknown, params: CallParams): unknown {
  if (typeof value !== 'string' || !value.startsWith('$')) return value
  const [, root, path = ''] = /^\$(object|subject|vars)\.(.+)$/.exec(value) ?? []
  if (!root) return value
  return fields(path, root === 'subject' ? DC.getSubject() : params[root])
}

/** A query's variables: the template's named parameters with their placeholders filled, else the caller's own. */
export function queryVars(template: QueryTemplate, params: CallParams): unknown {
  if (!template.params) return params.vars
  return Object.fromEntries(Object.entries(template.params).map(([name, value]) => [name, fill(value, params)]))
}
