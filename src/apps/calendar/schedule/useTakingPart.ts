import { ref, type Ref } from 'vue'
import { dispatch } from '@/apps/actions'
import { actionSheet, toast } from '@/kit/voices'
import * as codes from '@/model/schedules'
import type { ScheduleContent } from '@/model/schedules'
import type { useContentCard } from '@/event/useContentCard'
import { $utils } from '@/services'
import { byTeamClock } from '@/services/teamClock'
import { showFailure } from '@/services/failure'

const { uiService } = $utils
type Card = Pick<ReturnType<typeof useContentCard>, 'event' | 'devent' | 'loadData' | 'save'>

/** Who comes to an event: by himself, or asked and reminded to confirm it. */
export function useTakingPart(content: Readonly<Ref<ScheduleContent>>, card: Card) {
  const { devent } = card
  const listsPeople = ref(false)
  function togglePeople() {
    listsPeople.value = !listsPeople.value
    // others confirm meanwhile
    void card.loadData(true)
  }
  async function setNeedConfirm(needConfirm: boolean) {
    const { idCode } = content.value
    const vars = { ...byTeamClock(content.value), needConfirm }
    if (!needConfirm) listsPeople.value = false
    const work = () => uiService.executeBffAction(codes.setNeedConfirm, { object: { idCode }, vars })
    if (!(await card.save('正在设置...', work, '设置失败'))) return
    card.event?.refresh({ onlyTitle: true })
    await card.loadData(true)
  }
  async function chooseMode() {
    const { needConfirm, showAccept } = content.value
    if (!showAccept) return toast('自动加入所有参与者的日程')
    const [title, item] = needConfirm
      ? ['日程邀请模式：需参与者确认才加入日程', '切换到日程自动同步']
      : ['日程自动同步：自动加入所有参与者的日程', '切换到日程邀请模式']
    if ((await actionSheet({ title, items: [item], color: '#008AFF' })) === 0) await setNeedConfirm(!needConfirm)
  }

  async function accept() {
    const object = content.value.durationEvent
    const work = () => uiService.executeBffAction(codes.acceptSchedule, { object, vars: { ...object } })
    if (await card.save('正在确认...', work, '确认失败')) await card.loadData(true)
  }

  /** Asks those who haven't confirmed yet, and whom else the user adds. */
  function remind() {
    const text = '请加入日程，以确认参加。'
    const waiting = new Set(content.value.unacceptedUserList?.map(({ idCode }) => idCode))
    const members = (devent.value?.members ?? [])
      .filter(({ user }) => user.idCode !== $utils.DC.getSubject().idCode)
      .map(member => ({ ...member, checked: waiting.has(member.user.idCode) }))
    const confirm = (answer: { content?: { text?: string }; members: typeof members }) => {
      const receivers = answer.members.filter(({ checked }) => checked).map(({ user }) => user)
      const vars = { receivers, isPrivate: true, content: { text: answer.content?.text || text } }
      return dispatch('apps/message/sendToEvent', { object: devent.value!, vars }).catch(showFailure)
    }
    card.event?.popup(
      { viewPath: 'apps/durationevent/cards/CrdSendMessageTo', container: 'popupAuthContainer' },
      { object: devent.value, vars: { members, content: { text }, isForMembers: true }, events: { confirm } },
    )
  }

  return { listsPeople, togglePeople, chooseMode, accept, remind }
}
