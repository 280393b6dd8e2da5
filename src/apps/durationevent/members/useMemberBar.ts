import { computed } from 'vue'
import { onPublished } from '@/components/onPublished'
import { whileLoading } from '@/components/page/underMark'
import { usePage } from '@/kit/pages'
import { EventClass, EventRight } from '@/model/eventClasses'
import { isGranted, type DEvent } from '@/model/events'
import { TopicClass } from '@/model/messages'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'
import { QNCacheUtils } from '@/services/eventCopies/eventCache'
import { isRefusal, showFailure } from '@/services/failure'
import { QNMsgService } from '@/services/chat/messageService'
import { rootOf } from '@/event/eventContext'
import { PubsubTags } from '@/event/tags'
import { DEventUtils } from '@/event/utils'
import { showDEventMessage } from '../sharing/roomActions'
import { addEventSelf, manageMembers, refreshMembers, setMembers } from './actions'
import { mostMembers } from './managedRows'

const { DC, isSameQNObject, publish } = $utils

/** Who takes part in an event, and how the user manages that, joins, or leaves: then it is `gone` for him. */
export function useMemberBar(event: () => DEvent, canEdit: () => boolean, gone: () => void) {
  const page = usePage()

  const isFull = () => (event().members?.length ?? 0) >= mostMembers()
  const rights = computed(() => ({
    // a draft is its maker's own
    show: !!event()._memberLoaded && !isClass(rootOf(event()), EventClass.Draft),
    edit: canEdit() && isGranted(event(), EventRight.editMembers),
    join: !DEventUtils.isMemberOf(event()) && (isInvited() || isGranted(event(), EventRight.joinBySelf)) && !isFull(),
    talk:
      DEventUtils.isMemberOf(event()) &&
      isGranted(event(), EventRight.showMessages) &&
      (!isAlone() || rooms.value.length > 0),
  }))
  const isInvited = () => !!event().invitations?.some(({ user }) => isSameQNObject(user, DC.getSubject()))
  const isAlone = () => (event().members?.length ?? 0) < 2
  /** What the event's assistant says isn't said among its members. */
  const rooms = computed(() =>
    QNMsgService.all.value.filter(
      ({ topic }) => isSameQNObject(topic.bizObject, event()) && !isClass(topic, TopicClass.System),
    ),
  )
  const hasMessages = computed(() => rooms.value.some(({ newCount }) => newCount))

  const reload = () => publish(PubsubTags.DEventRefresh, { object: event(), vars: { reload: true } })

  /** What members see and do is another than what the others do. */
  async function show() {
    const wasMember = DEventUtils.isMemberOf(event())
    const params = { object: event(), sender: page }
    if (rights.value.edit) await setMembers(params)
    else await manageMembers({ ...params, vars: { showOwner: true, canEdit: false } })
    if (DEventUtils.isMemberOf(event()) === wasMember) return
    try {
      await refreshMembers({ object: event(), notNotify: true })
      await reload()
    } catch (error) {
      if (!isRefusal(error)) throw error
      gone()
    }
  }

  async function join() {
    try {
      await addEventSelf({ object: event() })
      await reload()
    } catch (error) {
      showFailure(error)
    }
  }

  const talk = () => whileLoading(() => showDEventMessage({ object: event() }), '正在初始化...').catch(showFailure)
  onPublished(PubsubTags.DEventMember, EventClass.Event, (_topic, changed) => {
    if (!isSameQNObject(changed, event())) return
    const { members, invitations, _memberCount } = changed
    Object.assign(event(), { members, invitations, _memberCount })
    void QNCacheUtils.updateEventMembersCache(event())
  })

  return { rights, hasMessages, show: () => show().catch(showFailure), join, talk }
}
