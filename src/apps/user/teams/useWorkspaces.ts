import { computed, ref } from 'vue'
import { useLoad } from '@/components/useLoad'
import { device } from '@/kit/device'
import { isPage, onShow, usePage } from '@/kit/pages'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { KnowledgeClass } from '@/model/knowledge'
import { isClass } from '@/model/objects'
import type { TeamRecord } from '@/model/teams'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { routeOf } from '@/services/pageInfo'
import { userState } from '../state'
import { initTeams, registerTeam } from './actions'

const { qnLogs, QNUserCache, uiService, viewService } = $utils
const manageView = 'user/dialogs/DlgManageTeamMember'

/** Some makers' phones get no workspaces, by a setting of the server. */
async function isHiddenHere(): Promise<boolean> {
  const brands = (uiService.getGlobalSetting('disableTeamViewBrandList') ?? []) as string[]
  return brands.includes((await device.info()).brand)
}

/** The user's workspaces, and a new one by its name. */
export function useWorkspaces() {
  const page = usePage()
  const isShown = ref(true)
  const canManage = isPage(routeOf(manageView))

  const teams = computed(() =>
    userState.teamList.map(team => ({
      team,
      isPublic: isClass(team, KnowledgeClass.Public),
      members: team._memberCount === undefined ? '' : `${team._memberCount}人`,
      creator: QNUserCache.getUserName(team.creator),
    })),
  )

  function manage(team: TeamRecord) {
    if (!canManage) return
    qnLogs.log('gotoTeam', team)
    uiService.showDialog(page, {}, { object: team, view: { viewPath: manageView } })
  }

  async function create(name: string) {
    if (!name) {
      toast('名称不能为空')
      return askName()
    }
    showLoading()
    try {
      const { result } = await registerTeam({ vars: { name } })
      hideLoading()
      if (result?.idCode) manage(result)
    } catch (error) {
      hideLoading()
      showFailure(error)
      askName(name)
    }
  }

  /** Begins with what was typed when the server didn't take it. */
  function askName(value = '') {
    const confirm = ({ vars }: { vars: { value?: string } }) => create((vars.value ?? '').trim())
    viewService.popupCard(
      page,
      { viewPath: 'apps/durationevent/cards/CrdPopLineEditor', container: 'popupLineContainer' },
      { vars: { title: '创建', value }, events: { confirm } },
    )
  }

  isHiddenHere().then(
    isHidden => (isShown.value = !isHidden),
    error => qnLogs.log('disableTeamViewBrandList, brand: error', error),
  )

  const asked = useLoad(initTeams)
  onShow(asked.load)

  /** of the list, while nobody knows what belongs there */
  const status = computed(() => (QNUserCache.areTeamsKnown ? 'noMore' : asked.status.value))

  return { isShown, canManage, teams, status, load: asked.load, manage, askName }
}
