import {
  inject,
  onBeforeMount,
  onBeforeUnmount,
  onMounted,
  provide,
  watch,
  watchEffect,
  type InjectionKey,
  type ShallowRef,
} from 'vue'
import type { BackPressHandler, PageEntry, TitleBarButton } from './types'

const PAGE: InjectionKey<PageEntry> = Symbol('page')

type Place = Readonly<ShallowRef<HTMLElement | null>>

/** Whoever draws a page hands its entry down, and shows where its bar and its foot belong. */
export function providePage(entry: PageEntry, places?: { bar: Place; foot: Place; body?: Place }) {
  provide(PAGE, entry)
  watchEffect(
    () => Object.assign(entry, { bar: places?.bar.value, foot: places?.foot.value, body: places?.body?.value }),
    { flush: 'sync' },
  )
}

export function useEntry() {
  const entry = inject(PAGE)
  if (!entry) throw new Error('This component stands in no page')
  return entry
}

/** The page a component stands in. */
export const usePage = () => useEntry().handle

/** Names what the page shows, for whoever has several windows open. */
export function nameSubject(subject: () => string | undefined) {
  const entry = useEntry()
  watchEffect(() => (entry.subject = subject()))
}

/** Before the component is drawn, with the page's parameters. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each page knows its own
export function onLoad(load: (options: Record<string, any>) => unknown) {
  const { options } = usePage()
  onBeforeMount(() => void load(options))
}

function onShown(wanted: boolean, hear: () => unknown) {
  const entry = useEntry()
  onMounted(() => {
    if (wanted && entry.shown) hear()
    watch(
      () => entry.shown,
      shown => shown === wanted && !entry.closed && hear(),
      { flush: 'post' },
    )
  })
}

/** The page came to the front, at first or again, or the app did while the page lay on top. */
export const onShow = (hear: () => unknown) => onShown(true, hear)

/** Another page lies over it now, or the app went to the background. */
export const onHide = (hear: () => unknown) => onShown(false, hear)

/** The page was closed. */
export function onUnload(hear: () => unknown) {
  const entry = useEntry()
  onBeforeUnmount(() => entry.closed && hear())
}

function listen<Handler>(handlers: Set<Handler>, handler: Handler) {
  handlers.add(handler)
  onBeforeUnmount(() => handlers.delete(handler))
}

/** True keeps the page. The component that asked last is heard first. */
export const onBackPress = (asked: BackPressHandler) => listen(useEntry().backPress, asked)

export const onTitleBarButton = (tapped: (button: TitleBarButton) => void) => listen(useEntry().titleBarButton, tapped)

/** The refresh mark turns until the answer settles. */
export const onPullDownRefresh = (refresh: () => unknown) => listen(useEntry().pullDownRefresh, refresh)
