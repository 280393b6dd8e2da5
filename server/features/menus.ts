import { queryAction, queryCardView, queryViews } from '@/model/menus'
import { getGlobalSettings, loadSettings } from '@/model/settings'
import { answer, answerAnybody, type Call } from '../answers'
import { menuOf, viewsOf, type MenuCall } from '../menus'
import { contentSettings, globalSettings } from '../settings'

const asked = (call: Call): MenuCall => {
  const { group, tag, view } = call.body as { group?: string; tag?: string; view?: MenuCall['view'] }
  return { ...call, group: group ?? '', tag: tag ?? '', view: view ?? {} }
}

answer(queryAction, call => menuOf(asked(call)))
answer(queryCardView, call => viewsOf(asked(call)))
answer(queryViews, call => viewsOf(asked(call)))

answerAnybody(getGlobalSettings, () => globalSettings)
answer(loadSettings, () => contentSettings)
