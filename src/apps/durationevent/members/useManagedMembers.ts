import { computed } from 'vue'
import { whileLoading } from '@/components/page/underMark'
import { EVENT_ACLS } from '@/model/acls'
import { MemberClass } from '@/model/eventClasses'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { DEventUtils } from '@/event/utils'
import { addEventSelf, changesSeries, delEventMember, setEventMemberRole, showDelEventMembers } from './actions'
import { joinsHere, managedRows, type ManagedRow } from './managedRows'
import { useMemberDialog } from './useMemberDialog'

const { DC, isSameQNObject, uiService } = $utils

/** The people of an event with their roles, and what the user may do with them. */
export function useManagedMembers() {
  const me = DC.getSubject()
  const dialog = useMemberDialog(() => people.value)
  const { page, event, showOwner, canEdit, isFull, change, unsure, asked, answer } = dialog

  const rows = computed(() => managedRows(event, me, showOwner))
  const people = computed(() => rows.value.filter(row => !joinsHere(row)))
  const rights = computed(() => ({
    add: canEdit && !isFull(),
    remove: canEdit && DEventUtils.haveOthers(event),
    join: !isFull(),
    leave: DEventUtils.isMemberOf(event) && !DEventUtils.isOwnerOf(event),
    grant: canEdit && DEventUtils.leads(event) && DEventUtils.haveOthers(event),
  }))

  const object = { idCode: event.idCode }

  const removeSeveral = () =>
    showDelEventMembers({
      object: event,
      vars: { options: { excludeOwner: true } },
      sender: page,
    }).catch(unsure)

  /** The switch follows the members, so it goes back when the server refuses. */
  const setExecutor = (row: ManagedRow, executes: boolean) =>
    change(() => {
      const roleClassCode = executes ? MemberClass.Executor : MemberClass.Observer
      return setEventMemberRole({ object, vars: { members: [row], roleClassCode } })
    })

  const join = () => change(() => addEventSelf({ object: event }))

  const grant = () =>
    uiService.showDialog(
      page,
      { size: 'middle', title: '权限设置' },
      {
        object,
        vars: {
          userList: people.value
            .filter(row => !DEventUtils.isMemberOwner(row))
            .map(row => ({ ...row.user, name: DEventUtils.getMemberName(row) })),
          aclGroup: EVENT_ACLS,
        },
        view: { viewPath: 'user/dialogs/DlgAclManage' },
      },
    )

  /** Whoever left may not be shown the others any more. */
  async function leave() {
    const lost = '您在其中设为私有的内容，在您重新加入之前谁也打不开'
    if (!(await asked('确定要退出项目？', lost))) return
    const others = event.members?.filter(({ user }) => !isSameQNObject(user, me))
    const own = event.members?.find(({ user }) => isSameQNObject(user, me))
    if (!own) return
    const isForSeries = await changesSeries(event)
    if (isForSeries === undefined) return
    await whileLoading(async () => {
      await delEventMember({ object, vars: { members: [own], isForSeries } })
      event.members = others
      answer()
      await page.close()
    }, '执行中...').catch(showFailure)
  }

  return {
    canEdit,
    rows,
    people,
    rights,
    refresh: dialog.refresh,
    add: () => dialog.add({ onlyMember: true }),
    removeSeveral,
    remove: (row: ManagedRow) => dialog.remove(row, '移除'),
    setExecutor,
    join,
    leave,
    grant,
  }
}
