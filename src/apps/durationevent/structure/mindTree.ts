import { ContentClass, EventClass, MemberClass } from '@/model/eventClasses'
import { isOver, type ContentLink } from '@/model/events'
import type { NavTreeNode } from '@/model/moving'
import { isClass, type UserRecord } from '@/model/objects'
import { cutTitle } from '@/event/utils/cutTitle'

export const MindNodeType = { root: 1, list: 2, event: 3, refer: 4 } as const
type MindNodeType = (typeof MindNodeType)[keyof typeof MindNodeType]

/** An event or a task list as the structure map draws it. */
export interface MindNode {
  id: string
  type: MindNodeType
  record: NavTreeNode
  expanded: boolean
  /** its next level comes when it is opened */
  isPending: boolean
  children: MindNode[]
}

type Above = Pick<MindNode, 'id'>

function typeOf(record: NavTreeNode, above?: Above): MindNodeType {
  if (!above) return MindNodeType.root
  if (isClass(record, ContentClass.Link)) return MindNodeType.list
  return record.isRefer ? MindNodeType.refer : MindNodeType.event
}

/** What is finished goes with everything below it, but the map's own root stays. */
const shown = (records: NavTreeNode[], unfinishedOnly: boolean) =>
  records.filter(record => !unfinishedOnly || !isOver(record))

const toNodes = (records: NavTreeNode[], above: Above, unfinishedOnly: boolean) =>
  shown(records, unfinishedOnly).map(record => toNode(record, unfinishedOnly, above))

export function toNode(record: NavTreeNode, unfinishedOnly: boolean, above?: Above): MindNode {
  const type = typeOf(record, above)
  // an event may be referred to in several places
  const id = type === MindNodeType.refer ? `${record.idCode}_${above!.id}` : record.idCode
  const isPending = !record.children && type !== MindNodeType.refer && !!record.contentLinksCount
  const children = toNodes(record.children ?? [], { id }, unfinishedOnly)
  return { id, type, record, isPending, expanded: !isPending, children }
}

/** A level that was loaded later holds its events directly, each in a link of its own. */
export function levelOf(links: ContentLink[] = [], above: Above, unfinishedOnly: boolean) {
  const records = links.flatMap(({ contentClassCode, content }) => {
    const { event, isRefer } = (content ?? {}) as { event?: NavTreeNode; isRefer?: boolean }
    return contentClassCode === ContentClass.SubEvent && event ? { ...event, isRefer } : []
  })
  return toNodes(records, above, unfinishedOnly)
}

const canOpen = ({ children, isPending }: MindNode) => children.length > 0 || isPending

/** The closed nodes that the user sees. */
export const closedNodes = (node: MindNode): MindNode[] =>
  node.expanded ? node.children.flatMap(closedNodes) : canOpen(node) ? [node] : []

/** An event's lists are no level of their own: its tasks show at once. */
export function openLevel(node: MindNode) {
  node.expanded = true
  if (node.type !== MindNodeType.list) for (const child of node.children) child.expanded ||= !child.isPending
}

/** The person in charge of an event. */
export function personOf({ leader, members, _executor }: NavTreeNode): UserRecord | undefined {
  if (leader) return leader.user
  return (members ? members.find(member => isClass(member, MemberClass.Executor)) : _executor?.[0])?.user
}

const LONGEST = 40
export const titleOf = ({ title }: NavTreeNode) => cutTitle(title, LONGEST) || '（空）'
type Style = { background: string; color: string }
const styles: Record<MindNodeType, Style> = {
  [MindNodeType.root]: { background: '#01579B', color: 'white' },
  [MindNodeType.list]: { background: 'lightyellow', color: '#999999' },
  [MindNodeType.event]: { background: 'white', color: '#555555' },
  [MindNodeType.refer]: { background: 'rgb(195, 198, 203)', color: '#FFFFFF' },
}

/** By its kind, and where it is work of its own also by its state. */
export function styleOf({ type, record }: Pick<MindNode, 'type' | 'record'>): Style {
  if (type === MindNodeType.event || type === MindNodeType.refer) {
    if (isClass(record, EventClass.Finished)) return { background: 'rgb(102, 204, 102)', color: '#FFFFFF' }
    if (isClass(record, EventClass.Delayed)) return { background: '#ff8888', color: '#FFFFFF' }
  }
  return styles[type]
}
