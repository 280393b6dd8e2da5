/*
 * Backs a page that lists the people of an event and changes them through dispatched actions. The
 * event from the page's parameters becomes one reactive record, from which rows, people and rights
 * are computed. Removing one member, switching a role and joining run through change, which
 * refreshes the members once the server has agreed. Leaving goes its own way: it edits the list
 * locally, answers the opening page and closes this one.
 */
import { computed, reactive } from 'vue'
import { dispatch } from '@/app/actions'
import { tellFailure } from '@/components/page/useActionRun'
import { onBackPress, usePage } from '@/kit/pages'
import { hideLoading, modal, showLoading, toast } from '@/kit/voices'
import { EVENT_ACLS } from '@/model/acls'
import { MAX_MEMBER_COUNT_KEY } from '@/model/constants'
import { MemberClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { DEventUtils } from '../utils'
import { isInvited, joinsHere, managedRows, type ManagedRow } from './managedRows'

const { DC, isSameQNObject, uiService } = $utils

/** The people of an event, and what the user may do with them. Each change is on the server before it shows. */
export function useManagedMembers() {
  const page = usePage()
  const info = uiService.getPageInfo(page.options)
  const { showOwner = false, canEdit = false } = info?.vars ?? {}
  // The actions for refreshing, adding and joining get this same reactive object, while others get
  // only its id. Replacing it with a copy would cut the computed values off from later changes to
  // it.
  const event = reactive(info?.object ?? {}) as DEvent
  const me = DC.getSubject()
  // A setting that is missing, zero or not a number becomes Infinity, so the limit then stops
  // nobody.
  const limit = Number(uiService.getGlobalSetting(MAX_MEMBER_COUNT_KEY)) || Infinity

  const rows = computed(() => managedRows(event, me, showOwner))
  // The limit counts these rows only, without those that joinsHere picks out.
  const people = computed(() => rows.value.filter(row => !joinsHere(row)))
  // The limit is exclusive: with 50 allowed, 49 people leave room to add or join and 50 do not. An
  // owner can't leave, and only an owner who may edit can grant rights.
  const rights = computed(() => {
    const isOwner = DEventUtils.isOwnerOf(event)
    const isMember = DEventUtils.isMemberOf(event)
    return {
      add: canEdit && people.value.length < limit,
      remove: canEdit && DEventUtils.haveOthers(event),
      join: people.value.length < limit,
      leave: isMember && !isOwner,
      grant: canEdit && isOwner && DEventUtils.haveOthers(event),
    }
  })

  // Failures end in tellFailure here, so a refresh that fails after a successful change isn't
  // reported again by change.
  const refresh = () => dispatch('apps/durationevent/refreshMembers', { object: event }).catch(tellFailure)
  void refresh()

  // The work must be a function, so that it starts under the loading mark and a synchronous throw
  // is caught too. When it fails, the refresh is skipped.
  async function change(work: () => Promise<unknown>) {
    showLoading('执行中...', { mask: true })
    try {
      await work()
      await refresh()
    } catch (error) {
      tellFailure(error)
    }
    hideLoading()
  }

  const asked = async (title: string) => (await modal({ title, cancelText: '否', confirmText: '是' })).confirm
  const object = { idCode: event.idCode }

  const add = () =>
    rights.value.add
      ? dispatch('apps/durationevent/showAddEventMembers', {
          object: event,
          vars: { persons: people.value, options: { excludeChecked: true, onlyMember: true } },
          sender: page,
        }).catch(tellFailure)
      : toast(`成员数量最多${limit}个`)

  const removeSeveral = () =>
    dispatch('apps/durationevent/showDelEventMembers', {
      object: event,
      vars: { options: { excludeOwner: true } },
      sender: page,
    }).catch(tellFailure)

  async function remove(row: ManagedRow) {
    if (!(await asked(`确定要移除成员 ${DEventUtils.getMemberName(row)} ？`))) return
    // An invitation is withdrawn by another action than a membership, and the row travels under
    // another key.
    await change(() =>
      isInvited(row)
        ? dispatch('apps/durationevent/cancelInvitations', { object, vars: { invitations: [row] } })
        : dispatch('apps/durationevent/delEventMember', { object, vars: { members: [row] } }),
    )
  }

  /** The switch follows the members, so it goes back when the server refuses. */
  const setExecutor = (row: ManagedRow, executes: boolean) =>
    change(() => {
      // Switching off doesn't remove the role but sets the other one, Observer.
      const roleClassCode = executes ? MemberClass.Executor : MemberClass.Observer
      return dispatch('apps/durationevent/setEventMemberRole', { object, vars: { members: [row], roleClassCode } })
    })

  const join = () => change(() => dispatch('apps/durationevent/addEventSelf', { object: event }))

  // The dialog gets the users of the rows, not the rows themselves, and the owner's row is left
  // out.
  const grant = () =>
    uiService.showDialog(
      page,
      { size: 'middle', title: '权限设置' },
      {
        object,
        vars: {
          userList: people.value.filter(row => !DEventUtils.isMemberOwner(row)).map(({ user }) => user),
          aclGroup: EVENT_ACLS,
        },
        view: { viewPath: 'user/dialogs/DlgAclManage' },
      },
    )

  // Reads people at the moment of the call, so it must run after the last change to the members.
  // Both ways out of the page use it.
  const answer = () => page.notice('back', { members: people.value, needRefresh: true })
  onBackPress(() => {
    answer()
    return false
  })

  /** Whoever left may not be shown the others any more. */
  async function leave() {
    if (!(await asked('确定要退出项目？'))) return
    // Both lookups come before the server call. Without a row of the user's own there is nothing
    // to delete, and the page stays open.
    const others = event.members?.filter(({ user }) => !isSameQNObject(user, me))
    const own = event.members?.find(({ user }) => isSameQNObject(user, me))
    if (!own) return
    showLoading('执行中...', { mask: true })
    try {
      await dispatch('apps/durationevent/delEventMember', { object, vars: { members: [own] } })
      // Has to come before the answer, which would otherwise be computed from a list that still
      // holds the user.
      event.members = others
      answer()
      await page.close()
    } catch (error) {
      tellFailure(error)
    }
    hideLoading()
  }

  return { canEdit, rows, people, rights, refresh, add, removeSeveral, remove, setExecutor, join, leave, grant }
}
