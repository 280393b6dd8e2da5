import { computed, ref } from 'vue'
import { dispatch } from '@/apps/actions'
import { usePagedList } from '@/components/lists/usePagedList'
import { onLoad, onPullDownRefresh } from '@/kit/pages'
import { actionSheet } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { TeamClass, type TeamRecord } from '@/model/teams'
import { getMyTemplateList, type TemplateInfo } from '@/model/templates'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { useDialog } from '@/services/dialogs'
import { chooseTemplate } from './dialogs'
import { openMarket, showTemplate } from '@/event/offerTemplate'
import { askToApply } from './askToApply'

const { QNUserCache, uiService } = $utils
const PAGE = 20

/** Where the caller works, else where the event lies. */
function workspaceOf(tenant?: { idCode?: string } | null, event?: Partial<DEvent> | null): string | undefined {
  if (tenant?.idCode) return tenant.idCode
  return (event?.root?.idCode ? event.root.tenant : event?.tenant)?.idCode
}

/** The published templates of one of the user's workspaces, from which he chooses one. */
export function useTemplatePicker() {
  const { page, given, answer } = useDialog(chooseTemplate)
  const { object, tenant, vars = {} } = given
  const { confirmText = '选用', hideTeam = false, isFilling = false } = vars

  const teams = computed(() => QNUserCache.teams)
  const chosen = ref(workspaceOf(tenant, object))
  const team = computed<TeamRecord | undefined>(
    () => teams.value.find(({ idCode }) => idCode === chosen.value) ?? teams.value[0],
  )

  const list = usePagedList<TemplateInfo>(async offset => {
    const { result } = await uiService.executeBffAction(getMyTemplateList, {
      tenant: { idCode: team.value!.idCode },
      vars: { offset, limit: PAGE, keyword: '' },
    })
    return result.templateInfoList
  }, PAGE)
  async function load() {
    if (!QNUserCache.areTeamsKnown) await dispatch('apps/user/initTeams').catch(showFailure)
    if (team.value) await list.reload()
  }
  onLoad(load)
  onPullDownRefresh(load)

  async function chooseTeam() {
    const next = teams.value[await actionSheet({ items: teams.value.map(({ name }) => name) })]
    if (!next || next.idCode === team.value?.idCode) return
    chosen.value = next.idCode
    list.show([])
    await list.reload()
  }

  async function confirm(template: TemplateInfo) {
    if (!(await askToApply(template.title, isFilling))) return
    await answer({ object, template })
  }

  /** Only its administrators take something over for a workspace. */
  const canFetch = computed(() => isClass(team.value?._memberMe?.[0], TeamClass.Leader))
  const fetchMore = () => openMarket({ idCode: team.value!.idCode }, list.reload)

  const preview = (template: TemplateInfo) => showTemplate(page, template).catch(showFailure)

  return { confirmText, hideTeam, team, list, chooseTeam, confirm, preview, canFetch, fetchMore }
}
