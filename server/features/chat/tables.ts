import { MessageClass } from '@/model/messages'
import type { ThingClass } from '@/model/things'
import { tables, triggers } from '../../db'
import { holdsFiles } from '../events/tables'

/** What a message carries first: messages that were forwarded together are alone in theirs. */
export const CARRIED_FIRST = `json_extract(data, '$.relatedTos[0].idCode')`

tables(`
  CREATE TABLE IF NOT EXISTS topics (
    idCode TEXT PRIMARY KEY, kind TEXT NOT NULL, title TEXT NOT NULL DEFAULT '', creator TEXT NOT NULL,
    createTime INTEGER NOT NULL, event TEXT UNIQUE, pair TEXT UNIQUE, muted INTEGER NOT NULL DEFAULT 0, parent TEXT,
    -- the event whose assistant answers there
    assists TEXT
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS topicMembers (
    topic TEXT NOT NULL, user TEXT NOT NULL, idCode TEXT NOT NULL, role INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (topic, user)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS topicMembers_by_user ON topicMembers (user, topic);
  CREATE TABLE IF NOT EXISTS topicMuted (topic TEXT NOT NULL, user TEXT NOT NULL, PRIMARY KEY (topic, user)) WITHOUT ROWID;

  CREATE VIEW IF NOT EXISTS topicPeople AS
    SELECT topic, user, idCode, role FROM topicMembers
    UNION ALL SELECT topics.idCode, eventMembers.user, eventMembers.idCode, eventMembers.owner * 2
      FROM eventMembers JOIN topics ON topics.event = eventMembers.event;

  CREATE TABLE IF NOT EXISTS noticeContents (
    idCode TEXT PRIMARY KEY, owner TEXT NOT NULL, topic TEXT, data TEXT NOT NULL DEFAULT '{}'
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS messages (
    idx INTEGER PRIMARY KEY AUTOINCREMENT, idCode TEXT NOT NULL UNIQUE, topic TEXT NOT NULL, creator TEXT NOT NULL,
    createTime INTEGER NOT NULL, content TEXT NOT NULL, state TEXT, preMessage TEXT,
    isPrivate INTEGER NOT NULL DEFAULT 0, sendTos TEXT NOT NULL DEFAULT '[]', clientId TEXT, thing TEXT
  );
  CREATE INDEX IF NOT EXISTS messages_by_topic ON messages (topic, idx);
  CREATE INDEX IF NOT EXISTS messages_by_content ON messages (content);
  CREATE INDEX IF NOT EXISTS noticeContents_with_files ON noticeContents (topic) WHERE ${holdsFiles('data')};
  CREATE INDEX IF NOT EXISTS noticeContents_by_carried ON noticeContents (${CARRIED_FIRST}) WHERE ${CARRIED_FIRST} IS NOT NULL;
  CREATE TABLE IF NOT EXISTS inboxes (
    topic TEXT NOT NULL, user TEXT NOT NULL, idCode TEXT NOT NULL, topped INTEGER NOT NULL DEFAULT 0,
    readTo INTEGER NOT NULL DEFAULT 0, hiddenTo INTEGER, PRIMARY KEY (topic, user)
  ) WITHOUT ROWID;
`)

/** Whoever joins a room finds nothing unread there, however much was said before. */
const beginBox = (topic: string) => `BEGIN
    INSERT INTO inboxes (topic, user, idCode, readTo)
      SELECT topic, NEW.user, '${MessageClass.Inbox}' || substr(NEW.idCode, instr(NEW.idCode, '@')), idx FROM messages
        WHERE topic = ${topic} ORDER BY idx DESC LIMIT 1
      ON CONFLICT DO UPDATE SET readTo = excluded.readTo;
  END;`
triggers(`
  CREATE TRIGGER IF NOT EXISTS boxes_begin AFTER INSERT ON topicMembers ${beginBox('NEW.topic')}
  CREATE TRIGGER IF NOT EXISTS eventBoxes_begin AFTER INSERT ON eventMembers
  ${beginBox('(SELECT idCode FROM topics WHERE event = NEW.event)')}
`)

/** The people of an event's room are the event's own. In a system room one of them talks with its assistant. */
export type TopicKind = 'event' | 'private' | 'group' | 'system'

export interface TopicRow {
  idCode: string
  kind: TopicKind
  title: string
  creator: string
  createTime: number
  event: string | null
  assists: string | null
  muted: number
  parent: string | null
}

export const TopicRole = { member: 0, administrator: 1, owner: 2 } as const

export interface TopicPerson {
  topic: string
  user: string
  idCode: string
  role: number
}

export interface MessageRow {
  idx: number
  idCode: string
  topic: string
  creator: string
  createTime: number
  content: string
  state: string | null
  preMessage: string | null
  isPrivate: number
  sendTos: string
  clientId: string | null
  thing: string | null
}

/** What a message is, when it isn't words. */
export interface Thing {
  classCode: ThingClass
  event: string
}
export const thingOf = ({ thing }: MessageRow) => (thing ? (JSON.parse(thing) as Thing) : undefined)

/** A private message is there for its sender and for whom it names. ?1 is the user. */
export const SEES_MESSAGE = `(messages.isPrivate = 0 OR messages.creator = ?1
  OR EXISTS (SELECT 1 FROM json_each(messages.sendTos) WHERE value = ?1))`
