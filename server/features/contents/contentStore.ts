import { refuse, type Call } from '../../answers'
import { linkFor, openLinkFor } from '../events/links'
import type { ContentRow } from '../events/tables'
import { touch } from '../events/write'

type Caller = Pick<Call, 'server' | 'user'>
type Named = { idCode?: string } | undefined

/** The contents of one kind whose fields lie in `data` of their link. */
export function contentStore<Stored extends object>(kind: string) {
  const ofKind = <Found extends { link: ContentRow }>(found: Found) => {
    if (found.link.kind !== kind) refuse('内容不存在或没有权限查看', 'content.notFound')
    return { ...found, stored: JSON.parse(found.link.data) as Stored }
  }
  return {
    seen: (caller: Caller, object: Named) => ofKind(linkFor(caller, object)),
    /** One that the caller may change. */
    open: (caller: Caller, object: Named) => ofKind(openLinkFor(caller, object)),
    save({ server, user }: Caller, { link, row }: ReturnType<typeof openLinkFor>, stored: Stored) {
      server.db.transaction(() => {
        server.db.run('UPDATE contentLinks SET data = ? WHERE idCode = ?', JSON.stringify(stored), link.idCode)
        touch(server, row, user.idCode)
      })
    },
  }
}
