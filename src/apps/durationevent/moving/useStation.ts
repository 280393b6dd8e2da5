import { computed, ref } from 'vue'
import { dispatchPath } from '@/apps/actions'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { EVENT_NOT_FOUND, type Brought } from '@/model/eventCodes'
import type { Referred } from '@/model/moving'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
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

  /** What is refused stays, and the card with it when nothing went, so that the user can choose something else. */
  async function bring(run: () => Promise<Referred[]>) {
    showLoading('加载中...', { mask: true })
    try {
      const refused = await run()
      hideLoading()
      const reasonOf = (entry: RefeTagItem) => refused.find(({ idCode }) => idCode === entry.idCode)
      // what is gone has only the name under which it was laid in
      const missing = selected.value.filter(entry => reasonOf(entry)?.error === EVENT_NOT_FOUND)
      const names = missing.map(({ title }) => title || '（空）').join('、')
      if (refused.length) toast(names ? `${names} 不存在或没有权限查看` : refused[0]!.message!)
      const gone = selected.value.filter(entry => !reasonOf(entry))
      if (!gone.length) return
      if (leaves.value) takeOut(gone)
      answer('confirm', {})
    } catch (error) {
      hideLoading()
      showFailure(error)
      // it may stand there although no answer said so, so the event looks
      answer(isRefusal(error) ? 'cancel' : 'confirm', {})
    }
  }

  function transfer(list: 'moveList' | 'copyList', word: string) {
    if (!selected.value.length) return toast('请选择')
    if (selected.value.some(({ _isRef }) => _isRef)) return toast(`关联事项不能${word}`)
    const moved = selected.value.map(({ idCode, _isRef }) => ({ idCode, _isRef }))
    return bring(async () => {
      const body = { target: { idCode: target.idCode }, [list]: moved }
      const tag = kind === 'events' ? PubsubTags.DEventSubEventMove : PubsubTags.DEventContentMove
      const tell = () => list === 'moveList' && moved.forEach(one => void $utils.publish(tag, one))
      const bringing = dispatchPath(`apps/durationevent/${actions[kind][list]}`, body) as Promise<Reply<Brought>>
      const { error, missing = [] } = (await bringing.finally(tell)).result
      if (error) return moved.map(({ idCode }) => ({ idCode, message: error.message }))
      return missing.map(idCode => ({ idCode, error: EVENT_NOT_FOUND }))
    })
  }

  function refer() {
    if (!selected.value.length) return toast('请选择')
    const referList = selected.value.map(({ idCode }) => ({ idCode }))
    return bring(async () => {
      const { result } = await addReferences({ object: { idCode: target.idCode }, referList })
      return result.filter(({ error }) => error)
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
