import { EventClass } from '@/model/eventClasses'
import type { TeamServer } from '../../teamServer'
import { addEvent } from './write'

/** Where something is coming about just now. */
export const inUse = new Set<string>()

/**
 * Thousands of events would hold everybody up for seconds while they come or go. So they do that in parts, below a template
 * of nobody's: no list shows them there, and nobody may enter them.
 */
export const nowhere = (server: TeamServer) =>
  server.db.transaction(() => {
    const place = addEvent(server, { purpose: EventClass.Template, creator: '', tenant: '', isUnowned: true })
    hide(server, place.idCode)
    return place
  })

/** Makes such a template of an event with all that stands in it. */
export function hide({ db }: TeamServer, idCode: string) {
  db.run(`UPDATE events SET purpose = ?, creator = '', public = 0 WHERE idCode = ?`, EventClass.Template, idCode)
  db.insert('unsavedEvents', { event: idCode }, 'ignore')
}
