import { dispatchPath } from '@/apps/actions'
import { CHANGED } from '@/model/based'
import { EventClass } from '@/model/eventClasses'
import type { DEvent, TitleContent } from '@/model/events'
import { isClass } from '@/model/objects'
import { Failure, isRefusal } from '@/services/failure'
import { mergedText } from './sharedText'

export interface EditedText {
  object: DEvent | TitleContent
  vars?: {
    /** store actions that load and save it */
    queryAction?: string
    saveAction?: string
    /** the event in which a text stands that isn't its own */
    devent?: DEvent
  }
}
/** For an editor that has nothing to show meanwhile. */
const LONGEST_WAIT_MS = 500
const MOST_TRIES = 5

/**
 * The text of an event, with its title, or of any other record that has a text and files. The opener's record changes
 * only once everything is saved.
 */
export function storedText({ object: given, vars = {} }: EditedText) {
  const object = given as DEvent & TitleContent
  const { queryAction = 'apps/durationevent/querySubEventDetail', saveAction = 'apps/durationevent/saveEventContent' } =
    vars
  const isEvent = isClass(object, EventClass.Event)

  async function read(): Promise<TitleContent> {
    const { idCode, classCodes } = object
    const stored = { idCode, classCodes } as DEvent & TitleContent
    const loaded = (await dispatchPath(queryAction, { object: stored })) as { result?: DEvent } | undefined
    const { title, content } = Object.assign(stored, loaded?.result)
    if (isEvent && !content) throw new Error('The event has no content')
    return isEvent ? { ...content!, title } : stored
  }

  /** What an editor shows of it, by which the user's own changes are told from those of others. */
  let begun: TitleContent

  /** What the opener knows does when the server takes long. It is copied, since the opener goes on loading. */
  async function begin({ isPatient = false } = {}) {
    if (isPatient) return (begun = await read())
    const known = isEvent ? object.content && { ...object.content, title: object.title } : { ...object }
    const late = new Promise<TitleContent>(done => known && setTimeout(done, LONGEST_WAIT_MS, known))
    return (begun = await Promise.race([read().catch(error => known ?? Promise.reject(error)), late]))
  }

  /** One try. What was saved meanwhile is refused by the server, and merged anew. */
  async function write(mine: TitleContent, now: TitleContent) {
    const { idCode, text, attachments, links } = await mergedText(begun, mine, now)
    const fields = { idCode, text, attachments, links }
    const title = mine.title === begun.title?.trim() ? now.title : mine.title
    const base = { text: now.text, attachments: now.attachments, links: now.links }
    const params = isEvent
      ? { object: { ...object, title }, vars: { title, content: fields, _base: { title: now.title, content: base } } }
      : { object: fields, vars: { object: fields, _base: base } }
    return async () => {
      const { result } = (await dispatchPath(saveAction, params)) as { result?: { idCode?: string } }
      const own = isEvent ? { title, content: { ...object.content, ...fields } } : fields
      Object.assign(object, own, result?.idCode && result)
      begun = mine
    }
  }

  /** The last try that nobody answered: it may stand on the server, and mustn't be merged with itself. */
  let unheard: (() => Promise<void>) | undefined
  async function send(run: () => Promise<void>): Promise<boolean> {
    unheard = run
    try {
      await run()
    } catch (error) {
      if (!isRefusal(error)) throw error
      unheard = undefined
      if ((error as Failure).code !== CHANGED) throw error
      return false
    }
    unheard = undefined
    return true
  }

  async function save(edited: TitleContent) {
    // an editor that hasn't loaded has changed nothing
    const mine = { ...edited, text: edited.text ?? begun.text }
    if (unheard) await send(unheard)
    for (let tries = 1; ; tries++) {
      // when it can't be read, it can't be saved either, and that says why
      const now = await read().catch(() => begun)
      if (await send(await write(mine, now))) return
      if (tries === MOST_TRIES) throw new Failure('内容正在被他人修改，请稍后再试')
    }
  }

  return { isEvent, begin, save, owner: isEvent ? object : vars.devent }
}
