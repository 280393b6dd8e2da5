import { drawn } from '@/kit/idle'
import { currentPage } from '@/kit/pages'
import type { ViewRecord } from '@/model/actions'
import { ContentClass, EventClass, TOPIC_CLASS } from '@/model/eventClasses'
import { queryViews } from '@/model/menus'
import { getClassCode, type ObjectRecord } from '@/model/objects'
import { executeBffAction } from './calls'
import { DC } from './dc'
import { eventCopies } from './eventCopies/eventCopies'
import { isRefusal } from './failure'
import { qnLogs } from './logs'
import { getPageInfo } from './pageInfo'

type Named = Partial<ObjectRecord> & { idCode: string }
interface Question {
  group?: string
  tag?: string
}

/** What opens from an event is shown as that is: as part of a template, or of one that its reader works on. */
function eventAround() {
  const { object, view } = getPageInfo(currentPage()?.options) ?? {}
  return getClassCode(object) === EventClass.Event ? [view?.viewPath, view?.clientOptions?.customHeader?.viewPath] : []
}

/** All rooms are shown alike, and so are events whose purpose is known. A template depends on who opens it. */
function kindOf({ classCodes = [] }: Named) {
  const kind = classCodes.filter(code => !code.includes('.state.'))
  if (kind.includes(TOPIC_CLASS)) return [kind.join(' ')]
  const isKnown = kind.includes(EventClass.Event) && kind.length > 1 && !kind.includes(EventClass.Template)
  return isKnown ? [[...kind, ...eventAround()].join(' ')] : []
}

function viewsFor({ group = DC.GroupSovv.detailPage, tag = '' }: Question, object: Named) {
  const { idCode, classCodes } = object
  const asked = group === DC.GroupSovv.detailPage_redirect ? DC.GroupSovv.detailPage : group
  const keys = [idCode, ...kindOf(object)].map(of => [DC.getSubject().idCode, 'views', of, asked, tag].join())
  return {
    async ask(quiet?: boolean) {
      const call = { object: { idCode, classCodes }, group: asked, tag, quiet }
      const { result } = await executeBffAction(queryViews, call)
      for (const key of keys) eventCopies.set(key, result ?? []).catch(error => qnLogs.log('保存视图出错', error))
      return result ?? []
    },
    async known() {
      for (const key of keys) {
        const views = await eventCopies.get<ViewRecord[]>(key).catch(() => undefined)
        if (views?.length) return views
      }
    },
  }
}

/** Asks how an object is shown before somebody opens it, unless others of its kind tell. */
export async function readViewsAhead(object: Named) {
  const { ask, known } = viewsFor({}, object)
  if (!(await known())) await ask(true)
}

/**
 * How an object is shown, as it was last or as others of its kind are. The server is asked once the page stands, and
 * `renewed` has its answer. A content's page depends on what its reader is there, so what is kept of it serves only while
 * nobody answers.
 */
export async function viewsOf(
  question: Question,
  object: Named,
): Promise<{ views: ViewRecord[]; renewed?: Promise<ViewRecord[]> }> {
  const { ask, known } = viewsFor(question, object)
  const isContent = getClassCode(object.idCode) === ContentClass.Link
  const views = isContent ? undefined : await known()
  if (views)
    return {
      views,
      renewed: drawn()
        .then(() => ask(true))
        .catch(() => views),
    }
  try {
    return { views: await ask() }
  } catch (error) {
    const views = isRefusal(error) ? undefined : await known()
    if (!views) throw error
    return { views }
  }
}
