import { computed, onMounted, shallowRef, type Ref } from 'vue'
import type { AddAction } from '@/components/attachments/options'
import { usePage } from '@/kit/pages'
import { TopicClass, type Topic } from '@/model/messages'
import type { ObjectRecord, UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { ask } from '@/services/dialogs'
import { chooseTask } from '../things/dialogs'
import { showFailure } from '@/services/failure'
import { sendsAnyway } from '../writing/sendsAnyway'
import { choosPerson } from './actions'

const { DC, uiService } = $utils

interface Composer {
  address(receivers: UserRecord[], isPrivate: boolean): unknown
  mention(object: ObjectRecord): unknown
}

/** What the room adds to its composer: whom a message is for, what it is about, and the room's own menu. */
export function useRoomTools(topic: Topic, composer: Readonly<Ref<Composer | null>>) {
  const page = usePage()

  async function choosePeople(persons: UserRecord[], isPrivate: boolean) {
    const answer = await choosPerson({ object: topic, vars: { persons, isPrivate } })
    composer.value?.address(answer.persons, answer.isPrivate)
  }
  /** The room's own menu stands beside what a message can carry. */
  const menu = shallowRef<AddAction[]>([])
  async function loadMenu() {
    const { idCode, classCodes } = topic
    const object = { idCode, classCodes }
    const { result } = await uiService.queryAction({ group: DC.GroupSovf.menu, tag: TopicClass.Topic }, { object })
    menu.value = (result ?? []).map(action => ({
      functionCode: action.functionCode ?? '',
      title: action.name ?? '',
      icon: action.icon ?? '',
      execute: () => uiService.executeAction(action, { sender: page, object: topic }).catch(showFailure),
    }))
  }
  onMounted(() => loadMenu().catch(() => undefined))
  const task: AddAction = { functionCode: 'task', title: '事项', icon: 'ea03', execute: () => mentionTask() }
  const roomActions = computed(() => [...(topic.bizObject || topic.project ? [task] : []), ...menu.value])

  /** leaving the list changes nothing */
  async function mentionTask() {
    const chosen = await ask(chooseTask, { vars: { topic } })
    // people of a group inside a project may be strangers there
    if (!chosen || !(await sendsAnyway([chosen.task], { topic }))) return
    const { idCode, classCodes, title } = chosen.task
    composer.value?.mention({ idCode, classCodes, title })
  }

  return { roomActions, choosePeople }
}
