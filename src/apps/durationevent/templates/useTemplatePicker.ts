import { computed, ref } from 'vue'
import { dispatch } from '@/apps/actions'
import { usePagedList } from '@/components/lists/usePagedList'
import { onLoad, onPullDownRefresh, usePage } from '@/kit/pages'
import { actionSheet } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import type { TeamRecord } from '@/model/teams'
import { getMyTemplateList, type TemplateInfo } from '@/model/templates'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { PageInfo } from '@/services/pageInfo'
import { showTemplate } from '@/event/offerTemplate'
import { askToApply } from './askToApply'

const { QNUserCache, uiService } = $utils
const PAGE = 20

/** Where the caller works, else where the event lies. */
function workspaceOf({ tenant, object }: PageInfo): string | undefined {
  if (tenant?.idCode) return tenant.idCode
  const { root, tenant: own } = (object ?? {}) as { root?: DEvent; tenant?: { idCode: string } }
  return (root?.idCode ? root.tenant : own)?.idCode
}

/** The published templates of one of the user's workspaces, from which he chooses one. */
export function useTemplatePicker() {
  const page = usePage()
  const info = uiService.getPageInfo(page.options)
  const { confirmText = '选用', hideTeam = false, isFilling = false } = info?.vars ?? {}

  const teams = computed(() => QNUserCache.teams)
  const chosen = ref(info && workspaceOf(info))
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
    if (!(await askToApply(template.title, isFilling as boolean))) return
    page.notice('confirm', { object: info?.object, template })
    await page.close()
  }

  const preview = (template: TemplateInfo) => showTemplate(page, template).catch(showFailure)

  return { confirmText: confirmText as string, hideTeam: hideTeam as boolean, team, list, chooseTeam, confirm, preview }
}
