import { queryAction, queryCardView, queryViews } from '@/model/menus'
import { getGlobalSettings, loadSettings } from '@/model/settings'
import { appAddress } from '../appAddress'
import { answer, answerAnybody, type Call } from '../answers'
import { menuOf, viewsOf, type MenuCall } from '../menus'
import { contentSettings, globalSettings } from '../settings'

const toMenu = (call: Call): MenuCall => {
  const { group, tag, view } = call.body as { group?: string; tag?: string; view?: MenuCall['view'] }
  return { ...call, group: group ?? '', tag: tag ?? '', view: view ?? {} }
}

answer(queryAction, call => menuOf(toMenu(call)))
answer(queryCardView, call => viewsOf(toMenu(call)))
answer(queryViews, call => viewsOf(toMenu(call)))

answerAnybody(getGlobalSettings, ({ asked }) => ({ ...globalSettings, downloadUrl: appAddress(asked) }))
answer(loadSettings, () => contentSettings)
