import { computed, ref } from 'vue'
import { dispatchPath } from '@/apps/actions'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import type { Refused } from '@/model/eventCodes'
import type { Referred } from '@/model/moving'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { Reply } from '@/services/reply'
import { PubsubTags } from '@/event/tags'
import { refer as addReferences } from './actions'
import { keepParked, parked, type RefeTagItem, type StationKind } from './stations'

/** The actions that bring what was laid aside into an event. */
const actions = {
  results: { title: '图文中转站', moveList: 'moveResultList', copyList: 'copyResultList' },
  lists: { title: '清单中转站', moveList: 'moveCheckItemLists', copyList: 'copyCheckItemLists' },
  events: { title: '事项中转站', moveList: 'moveList', copyList: 'copyList' },
} satisfies Record<StationKind, { title: string; moveList: string; copyList: string }>

/** One list of the transfer station, and taking things out of it into an event. `answer` closes its card. */
export function useStation(
  kind: StationKind,
  target: { idCode: string },
  answer: (name: 'confirm' | 'cancel', data?: object) => void,
) {
  const entries = ref(parked(kind))
  const chosen = ref(new Set<string>())
  /** what was brought somewhere leaves the station */
  const leaves = ref(true)
  const selected = computed(() => entries.value.filter(({ idCode }) => chosen.value.has(idCode)))

  /** Something may have been laid in from another tab meanwhile. */
  function takeOut(gone: RefeTagItem[]) {
    const isGone = new Set(gone.map(({ idCode }) => idCode))
    keepParked(
      kind,
      parked(kind).filter(({ idCode }) => !isGone.has(idCode)),
    )
    entries.value = parked(kind)
  }
  function choose({ idCode }: RefeTagItem) {
    if (!chosen.value.delete(idCode)) chosen.value.add(idCode)
  }

  /** A refusal leaves everything as it is, so that the user can choose something else. */
  async function bring(run: () => Promise<string | undefined>) {
    showLoading('加载中...', { mask: true })
    try {
      const refusal = await run()
      hideLoading()
      if (refusal) return toast(refusal)
      if (leaves.value) takeOut(selected.value)
      answer('confirm', {})
    } catch (error) {
      hideLoading()
      showFailure(error)
      answer('cancel')
    }
  }

  function transfer(list: 'moveList' | 'copyList', word: string) {
    if (!selected.value.length) return toast('请选择')
    if (selected.value.some(({ _isRef }) => _isRef)) return toast(`关联事项不能${word}`)
    const moved = selected.value.map(({ idCode, _isRef }) => ({ idCode, _isRef }))
    return bring(async () => {
      const body = { target: { idCode: target.idCode }, [list]: moved }
      const { result } = (await dispatchPath(`apps/durationevent/${actions[kind][list]}`, body)) as Reply<Refused>
      if (result.error) return result.error.message
      if (list === 'copyList') return
      const tag = kind === 'events' ? PubsubTags.DEventSubEventMove : PubsubTags.DEventContentMove
      for (const one of moved) void $utils.publish(tag, one)
    })
  }

  function refer() {
    if (!selected.value.length) return toast('请选择')
    const referList = selected.value.map(({ idCode }) => ({ idCode }))
    return bring(async () => {
      const { result } = await addReferences({ object: { idCode: target.idCode }, referList })
      if (!result) return '引入失败'
      return (result as Referred[]).find(({ error }) => error)?.message
    })
  }

  return {
    title: actions[kind].title,
    entries,
    chosen,
    leaves,
    choose,
    remove: (entry: RefeTagItem) => takeOut([entry]),
    clear: () => takeOut(entries.value),
    move: () => transfer('moveList', '移动'),
    copy: () => transfer('copyList', '复制'),
    refer,
  }
}
