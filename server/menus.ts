import type { ActionPath } from '@/apps/actions'
import type { IconCode } from '@/components/icons/table'
import type { ActionRecord, ViewRecord } from '@/model/actions'
import { FunctionType } from '@/model/constants'
import { getClassCode } from '@/model/objects'
import type { Call } from './answers'

/** What a menu is asked for. The question comes anew at each opening, so a right taken away is gone from the next one. */
export interface MenuCall extends Call {
  group: string
  tag: string
  view: ViewRecord
}
type Offer<Item> = (call: MenuCall) => Item[]

interface Menu {
  group: string
  tag?: string
  offer: Offer<ActionRecord>
}
interface View {
  group: string
  classCode: string
  tag?: string
  offer: Offer<ViewRecord>
}

/** What is used less often stands behind one of these entries, in this order. */
export const MenuGroup = { look: '查看', templates: '模版', share: '分享', more: '更多' }
const groupOrder = [undefined, ...Object.values(MenuGroup)]
const entryOf = ({ clientOptions }: ActionRecord) => groupOrder.indexOf(clientOptions?.menuGroup)
const placeOf = ({ order }: ActionRecord) => order || Number.MAX_SAFE_INTEGER

/** The same whichever feature loads first. Actions without an order come last, as their feature lists them. */
const inOrder = (one: ActionRecord, other: ActionRecord) =>
  entryOf(one) - entryOf(other) ||
  placeOf(one) - placeOf(other) ||
  (one.order ? String(one.name).localeCompare(String(other.name)) : 0)

/** An entry that runs one of the app's own actions. */
export const clientAction = (
  functionCode: ActionPath,
  name: string,
  icon: IconCode,
  order: number,
  more?: Partial<ActionRecord>,
): ActionRecord => ({ functionCode, functionType: FunctionType.Client, name, icon, order, ...more })

type NameIn<App extends string, Path> = Path extends `apps/${App}/${infer Name}` ? Name : never
/** The names of an app's own actions. */
export type ActionIn<App extends string> = NameIn<App, ActionPath>

/** The same for an action of the event app. */
export const eventAction = (
  name: ActionIn<'durationevent'>,
  text: string,
  icon: IconCode,
  order: number,
  more?: Partial<ActionRecord>,
): ActionRecord => clientAction(`apps/durationevent/${name}`, text, icon, order, more)

const menus: Menu[] = []
const views: View[] = []

/** Actions that a feature offers in a group, for one tag or for all. */
export const menu = (where: { group: string; tag?: string }, offer: Offer<ActionRecord>) =>
  void menus.push({ ...where, offer })

/** Pages or cards that show the objects of a class. */
export const view = (where: { group: string; classCode: string; tag?: string }, ...records: ViewRecord[]) =>
  void views.push({ ...where, offer: () => records })

/** The same where it depends on the object or the user. */
export const viewsFor = (where: { group: string; classCode: string; tag?: string }, offer: Offer<ViewRecord>) =>
  void views.push({ ...where, offer })

const fits = (tag: string | undefined, asked: string) => !tag || !asked || tag === asked

export const menuOf = (call: MenuCall) =>
  menus
    .filter(({ group, tag }) => group === call.group && (!tag || tag === call.tag))
    .flatMap(({ offer }) => offer(call))
    .sort(inOrder)

export function viewsOf(call: MenuCall) {
  const { idCode, classCodes } = call.object as { idCode?: string; classCodes?: string[] }
  const classes = new Set([...(classCodes ?? []), getClassCode(idCode)])
  const asked = views.filter(({ group, tag }) => group === call.group && fits(tag, call.tag))
  return [...classes].flatMap(one =>
    asked.filter(({ classCode }) => classCode === one).flatMap(({ offer }) => offer(call)),
  )
}
