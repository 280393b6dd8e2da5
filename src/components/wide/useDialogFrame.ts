import { onBeforeUnmount, shallowReactive } from 'vue'
import { createPage, isPage, type BackFrom, type BackPressHandler, type PageEntry } from '@/kit/pages'
import { useEntry } from '@/kit/pages/hooks'
import { rowOf } from '@/kit/pages/registry'
import { frame, refuses } from '@/kit/pages/stack'
import type { DialogFrame } from '@/services/dialogs'
import { enterLayer } from '../openPopups'
import { frameSize, type FrameSize } from './frameSize'

export interface FramedDialog {
  entry: PageEntry
  size: FrameSize
  layer: number
}

/**
 * Dialogs over one page. Each is an ordinary page with a handle of its own, so it reads its parameters, answers, is
 * asked before it closes and closes itself as it does on a phone. The back press reaches the uppermost first.
 */
export function useDialogFrame() {
  const page = useEntry()
  const dialogs = shallowReactive<FramedDialog[]>([])
  const layers = new Map<PageEntry, ReturnType<typeof enterLayer>>()

  const tellStack = () =>
    frame(
      page,
      dialogs.map(({ entry }) => entry),
    )

  function end(entry: PageEntry, from: BackFrom) {
    const index = dialogs.findIndex(dialog => dialog.entry === entry)
    if (index < 0) return
    entry.closed = from
    entry.shown = false
    entry.stands()
    layers.get(entry)?.leave()
    layers.delete(entry)
    dialogs.splice(index, 1)
    tellStack()
    entry.onClosed?.(from)
  }

  const asked = new Set<PageEntry>()
  /** The dialog may think about it, or ask the user; it isn't asked twice meanwhile. */
  async function leave(entry: PageEntry, from: BackFrom) {
    if (asked.has(entry)) return
    asked.add(entry)
    try {
      if (!(await refuses(entry, from))) end(entry, from)
    } finally {
      asked.delete(entry)
    }
  }

  const onBackPress: BackPressHandler = async ({ from }) => {
    const top = dialogs.at(-1)
    if (top) await leave(top.entry, from)
    return !!top
  }
  /** Who asked last is heard first: before whatever the page itself wants with a back press. */
  function hearBackPress() {
    page.backPress.delete(onBackPress)
    page.backPress.add(onBackPress)
  }

  const showDialog: DialogFrame['showDialog'] = (configure, { route, ...open }) => {
    if (!isPage(route)) return false
    const entry = createPage({
      ...open,
      route,
      row: rowOf(route),
      options: { ...open.options, isPcMode: true },
      close: async closing => end(closing, 'navigateBack'),
    })
    const layer = enterLayer(page)
    layers.set(entry, layer)
    dialogs.push({ entry, size: frameSize(configure), layer: layer.layer })
    tellStack()
    hearBackPress()
    return true
  }

  onBeforeUnmount(() => {
    page.backPress.delete(onBackPress)
    for (const { entry } of [...dialogs].reverse()) end(entry, 'navigateBack')
  })

  return { dialogs, showDialog, leave }
}
