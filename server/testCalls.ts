import { answerCodes, answerOf } from './answers'
import { personId, workspaceId } from './demo/people'
import { templateId } from './demo/templates'
import { sessionOf } from './sessions'
import type { Name, startTeam } from './testTeam'
import { userOf } from './users'

type Named = { idCode: string }

/**
 * What calls go by, all naming the same record, with words and people that would leave a trace. `target` is where it
 * could go, or what could go into it.
 */
export function naming(idCode: string, target: Named = { idCode }) {
  const one = { idCode }
  const people = [{ user: { idCode: personId('王雨桐') } }]
  const said = { title: '改动', name: '改动', text: '改动', description: '改动', remark: '改动', state: 1, index: 1 }
  const vars = {
    ...{ ...one, ...said, object: { ...one, ...said, content: one }, event: one, content: one, source: target },
    ...{ isPrivate: 1, members: people, userList: [people[0]!.user], owner: people[0], settings: {}, tags: [] },
    ...{ startTime: '2027-01-01T01:00:00.000Z', endTime: '2027-01-01T02:00:00.000Z', deleted: [idCode] },
    ...{
      total: 5,
      precision: 2,
      unit: '件',
      fieldsInfo: { form: {} },
      templateInfo: { idCode: templateId('新品发布') },
    },
  }
  return { object: { ...one, ...said }, vars, target, moveList: [one], copyList: [one], referList: [one] }
}

/** Makes every call there is with each of these, as somebody, and undoes what it did once `look` has seen it. */
export async function callAll(
  { server, tokenOf }: ReturnType<typeof startTeam>,
  name: Name,
  bodies: object[],
  look: (code: string, body: object) => void,
) {
  const { db } = server
  const [user, session] = [userOf(server, personId(name))!, sessionOf(server, tokenOf(name))!]
  const tenant = { idCode: workspaceId('山岚设计') }
  const undo = new Error('undo')
  for (const code of answerCodes().filter(known => !known.startsWith('auth.')))
    for (const body of bodies) {
      const call = { server, db, session, user, ...body, tenant, asked: 'http://localhost', body }
      const tried = (work: () => unknown) =>
        db.transaction(() => {
          const { writes } = db
          const answered = work()
          if (db.writes !== writes) look(code, body)
          if (answered instanceof Promise) return answered as Promise<unknown>
          throw undo
        })
      try {
        // what takes its time answers the function that does the work
        const end = await tried(() => answerOf(code)!.handler(call as never))
        if (typeof end === 'function') tried(end as () => unknown)
      } catch {
        // refused, or undone
      }
    }
}
