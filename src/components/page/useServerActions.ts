import { onBeforeUnmount, onMounted, watch } from 'vue'
import type { ActionRecord, ViewRecord } from '@/model/actions'
import { getClassCode, type ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { silently } from '@/services/gateway'

/** The actions of an object, shared between the container that loads them and the owner that draws them. */
export interface Acl {
  actions: ActionRecord[]
}

export interface ActionSource {
  obj: Partial<ObjectRecord>
  view: ViewRecord
  group: string
  tag: string
  acl: Acl
  autoRefresh: boolean
}

/**
 * Keeps `acl.actions` what the server offers for the object, the view, the group and the tag. Only the latest question
 * counts: an answer for an object that was left meanwhile is dropped.
 */
export function useServerActions(
  source: Readonly<ActionSource>,
  prepare: (action: ActionRecord) => ActionRecord,
  loaded: (actions: ActionRecord[]) => void,
) {
  let question = 0
  let latest: Promise<void>
  let subscription = ''

  async function ask() {
    const mine = ++question
    const { acl, group, tag, view, obj } = source
    if (!group) return void (acl.actions = [])
    const { idCode, classCodes } = obj
    const { result } = await $utils.uiService.queryAction({ group, tag }, { object: { idCode, classCodes }, view })
    if (mine !== question) return
    acl.actions = (result ?? []).map(prepare)
    loaded(acl.actions)
  }

  /** Settled when the actions are there, also when another question came in between. */
  function refresh(): Promise<void> {
    const asked = ask()
    const next = () => (latest === done ? asked : latest)
    const done: Promise<void> = asked.then(next, next)
    latest = done
    return done
  }

  const reload = () => void silently(refresh).catch(error => $utils.qnLogs.log('加载菜单出错', error))

  function clear() {
    question++
    source.acl.actions = []
  }

  function listen(classCode: string) {
    subscription = $utils.subscribe(null, classCode, (_topic, object) => {
      if ($utils.isSameQNObject(object, source.obj as ObjectRecord)) reload()
    })
  }

  function setUp() {
    $utils.unsubscribe(subscription)
    const { autoRefresh, group, obj } = source
    // a menu asks for itself, and may be waiting for its answer
    if (!autoRefresh || !group) return
    if (obj.idCode) {
      const classCode = obj.idCode.includes('@') && getClassCode(obj)
      if (!classCode) return $utils.qnLogs.log('对象格式不正确', JSON.stringify(obj))
      listen(classCode)
    }
    reload()
  }

  onMounted(setUp)
  watch(
    [() => source.obj.idCode, () => JSON.stringify(source.obj.classCodes), () => source.autoRefresh],
    ([idCode], [before]) => {
      // the former object's actions must not run on this one
      if (idCode !== before) clear()
      setUp()
    },
  )
  onBeforeUnmount(() => {
    question++
    $utils.unsubscribe(subscription)
  })

  return { refresh }
}
