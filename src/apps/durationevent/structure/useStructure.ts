import { ref, shallowRef } from 'vue'
import { dispatch } from '@/apps/actions'
import { underMark } from '@/components/page/underMark'
import { onLoad } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import type { NavTreeNode } from '@/model/moving'
import { isClass } from '@/model/objects'
import { showFailure } from '@/services/failure'
import { queryEventForTree, querySubEventDetail } from '../page/loadActions'
import { closedNodes, levelOf, MindNodeType, openLevel, toNode, type MindNode } from './mindTree'

/** The structure map of an event: its first levels at once, the deeper ones as the user opens them. */
export function useStructure(object: DEvent) {
  const tree = shallowRef<NavTreeNode>()
  const root = ref<MindNode>()
  const unfinishedOnly = ref(false)
  const focusId = ref(object.idCode)
  /** an event that the user looks at closer */
  const opened = shallowRef<DEvent & NavTreeNode>()

  const draw = () => (root.value = tree.value && toNode(tree.value, unfinishedOnly.value))

  /** there is nothing to show, and a tap tries again */
  const isMissing = ref(false)
  async function load() {
    isMissing.value = false
    await underMark(async () => {
      const action = isClass(object, EventClass.Project) ? 'getNavTreeByProject' : 'getNavTreeByEvent'
      const { result } = await dispatch(`apps/durationevent/${action}`, { vars: { event: { idCode: object.idCode } } })
      if (!result[0]) return
      tree.value = result[0]
      draw()
    }, '加载中...')
    isMissing.value = !root.value
  }
  onLoad(load)

  async function loadLevel(node: MindNode) {
    const { idCode } = node.record
    const { contentLinks } = await queryEventForTree({ object: { idCode } })
    node.children = levelOf(contentLinks, node, unfinishedOnly.value)
    node.isPending = false
  }

  async function toggle(node: MindNode) {
    node.expanded = !node.expanded
    if (!node.expanded || !node.isPending) return
    try {
      await loadLevel(node)
    } catch (error) {
      // it can be opened again
      node.expanded = false
      showFailure(error)
    }
  }

  async function expandLevel() {
    const closed = root.value ? closedNodes(root.value) : []
    if (!closed.length) return toast('所有节点都已展开')
    await underMark(async () => {
      let failure: unknown
      for (const node of closed) {
        if (node.isPending) await loadLevel(node).catch(error => (failure = error))
        if (!node.isPending) openLevel(node)
      }
      if (failure) throw failure
    }, '加载下一层...')
  }

  function filter() {
    unfinishedOnly.value = !unfinishedOnly.value
    draw()
  }

  /** A list opens and closes; an event is shown, with whatever its record lacks. */
  async function choose(node: MindNode) {
    if (node.type === MindNodeType.list) return toggle(node)
    focusId.value = node.id
    const record = node.record as DEvent & NavTreeNode
    if (record.content) return void (opened.value = record)
    try {
      await querySubEventDetail({ object: record })
      opened.value = record
    } catch {
      toast('操作失败')
    }
  }

  return { root, isMissing, unfinishedOnly, focusId, opened, load, toggle, expandLevel, filter, choose }
}
