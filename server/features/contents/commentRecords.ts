import type { Attachment, ObjectLink } from '@/model/events'
import { CommentClass, type Comment } from '@/model/comments'
import type { UserRecord } from '@/model/objects'
import { tables, triggers } from '../../db'
import type { TeamServer } from '../../teamServer'
import { whenAdded } from '../../upgrades'
import { iso } from '../events/records'
import { holdsFiles } from '../events/tables'
import { seenBy } from '../events/visibility'

/** A comment stands under the title content of an event, a content or a line of a list, and goes with it. */
tables(`
  CREATE TABLE IF NOT EXISTS comments (
    idCode TEXT NOT NULL UNIQUE, target TEXT NOT NULL, ref TEXT, creator TEXT NOT NULL, createTime INTEGER NOT NULL,
    isPrivate INTEGER NOT NULL DEFAULT 0, whiteList TEXT NOT NULL DEFAULT '[]', said INTEGER NOT NULL DEFAULT 0,
    data TEXT NOT NULL DEFAULT '{}',
    -- of an answer: whom it answers, also once that comment is gone
    answered TEXT
  );
  CREATE INDEX IF NOT EXISTS comments_by_target ON comments (target, createTime);
  CREATE INDEX IF NOT EXISTS comments_with_files ON comments (target) WHERE ${holdsFiles('data')};

  CREATE TABLE IF NOT EXISTS commentsRead (
    user TEXT NOT NULL, target TEXT NOT NULL, time INTEGER NOT NULL, PRIMARY KEY (user, target)
  ) WITHOUT ROWID;
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS comments_of_event AFTER DELETE ON events
    BEGIN DELETE FROM comments WHERE target = OLD.titleContent; END;
  CREATE TRIGGER IF NOT EXISTS comments_of_content AFTER DELETE ON contentLinks
    BEGIN DELETE FROM comments WHERE target = OLD.content; END;
  CREATE TRIGGER IF NOT EXISTS comments_of_item AFTER DELETE ON listItems
    BEGIN DELETE FROM comments WHERE target = OLD.idCode; END;
  CREATE TRIGGER IF NOT EXISTS commentsRead_of_last AFTER DELETE ON comments
    WHEN NOT EXISTS (SELECT 1 FROM comments WHERE target = OLD.target)
    BEGIN DELETE FROM commentsRead WHERE target = OLD.target; END;
`)

whenAdded('comments.answered', ({ db }) =>
  db.run(`UPDATE comments SET answered = (SELECT creator FROM comments AS first WHERE first.idCode = comments.ref)
    WHERE ref IS NOT NULL`),
)

export interface CommentRow {
  idCode: string
  target: string
  ref: string | null
  creator: string
  createTime: number
  isPrivate: number
  whiteList: string
  /** saved at least once */
  said: number
  data: string
}
export interface CommentData {
  text?: string
  attachments?: Attachment[]
  links?: ObjectLink[]
}

type Caller = { server: TeamServer; user: UserRecord }

/** ?1 is the user. */
export const SEES_COMMENT = seenBy('?1', 'comments')

const NAMED = `SELECT comments.*, (SELECT name FROM users WHERE idCode = comments.creator) AS name,
  (SELECT name FROM users WHERE idCode = comments.answered) AS refName FROM comments`

type NamedRow = CommentRow & { name: string | null; refName: string | null }

const toComment = (row: NamedRow): Comment => ({
  text: '',
  attachments: [],
  links: [],
  ...(JSON.parse(row.data) as CommentData),
  idCode: row.idCode,
  classCodes: [row.ref ? CommentClass.Reply : CommentClass.Comment],
  creator: { idCode: row.creator, name: row.name ?? '' },
  createTime: iso(row.createTime),
  refName: row.refName ?? '',
  isPrivate: row.isPrivate,
  whiteList: (JSON.parse(row.whiteList) as string[]).map(idCode => ({ idCode })),
})

export const commentOf = ({ db }: TeamServer, idCode: string) =>
  toComment(db.get<NamedRow>(`${NAMED} WHERE comments.idCode = ?`, idCode)!)

/** The oldest first, with the answers among them. */
const commentsOn = ({ server, user }: Caller, target: string) =>
  server.db
    .all<NamedRow>(
      `${NAMED} WHERE target = ?2 AND said = 1 AND ${SEES_COMMENT} ORDER BY comments.createTime, comments.rowid`,
      user.idCode,
      target,
    )
    .map(toComment)

/** The same for somebody who opens them, and so knows them from then on. */
export function readComments(caller: Caller, target: string) {
  const { server, user } = caller
  const comments = commentsOn(caller, target)
  if (comments.length) server.db.insert('commentsRead', { user: user.idCode, target, time: Date.now() }, 'replace')
  return comments
}

/** How many the user would see there. */
export const commentCount = ({ server, user }: Caller, target: string) =>
  server.db.get<{ count: number }>(
    `SELECT count(*) AS count FROM comments WHERE target = ?2 AND said = 1 AND ${SEES_COMMENT}`,
    user.idCode,
    target,
  )!.count
