import { sql } from '@/kit/sql'
import type { Inbox, Message, Receival } from '@/model/messages'
import { getBeingId } from '@/model/objects'
import { oneByOne } from '../oneByOne'

const INBOXES = 'morvane_message_Inbox'
const NOTICES = 'morvane_message_notice_Inbox'
const RECEIVALS = 'morvane_message_Receival'

const inboxTable = (name: string) => `
  CREATE TABLE IF NOT EXISTS ${name} (
    idCode VARCHAR(200) PRIMARY KEY NOT NULL, topicId VARCHAR(200) NOT NULL, lastModifyTime DATETIME, topped INTEGER,
    jsonStr TEXT
  );`
const TABLES = `${inboxTable(INBOXES)}${inboxTable(NOTICES)}
  CREATE TABLE IF NOT EXISTS ${RECEIVALS} (
    idCode VARCHAR(200) PRIMARY KEY NOT NULL, topicId VARCHAR(200) NOT NULL, idx INTEGER, jsonStr TEXT
  );
  CREATE INDEX IF NOT EXISTS receivals_by_topic ON ${RECEIVALS} (topicId, idx);`

const PAGE = 100

interface Row {
  jsonStr: string
}
const records = <Record>(rows: Row[]) => rows.map(({ jsonStr }) => JSON.parse(jsonStr) as Record)

/** All rows in one step: the app may be closed at any moment. */
const insert = (table: string, columns: number) =>
  `INSERT OR REPLACE INTO ${table}
    SELECT ${Array.from({ length: columns }, (_, column) => `value ->> ${column}`).join()} FROM json_each(?)`

/** Browsers take the file away from a database that is open, now and then. It is of use again once it is opened anew. */
const isLost = (error: unknown) => /disk I\/O error|no such table|malformed|not a database/.test(String(error))

async function openLasting(name: string) {
  async function open() {
    const database = await sql.open(name)
    await database.run(TABLES)
    return database
  }
  let opened: ReturnType<typeof open> | undefined
  function forget() {
    opened = undefined
  }
  function current() {
    opened ??= open()
    opened.catch(forget)
    return opened
  }
  await current()

  async function run<Row>(text: string, values?: unknown[]): Promise<Row[]> {
    const used = current()
    const database = await used
    try {
      return await database.run<Row>(text, values)
    } catch (error) {
      if (!isLost(error)) throw error
      // others may have met with the same
      if (opened === used) {
        forget()
        database.close()
      }
      return (await current()).run<Row>(text, values)
    }
  }
  return { run, drop: async () => (await current()).drop() }
}

/** What the user has seen of his messages, for the time without a network. One database a user. */
export async function openMessageStore(userId: string) {
  const database = await openLasting(`morvane_${getBeingId(userId)}`)

  /** All that the server showed last; what it shows no more is gone. */
  async function keepAll(table: string, rows: unknown[][]) {
    const values = [JSON.stringify(rows)]
    await database.run(insert(table, 5), values)
    await database.run(`DELETE FROM ${table} WHERE idCode NOT IN (SELECT value ->> 0 FROM json_each(?))`, values)
  }
  /** What is taken back while messages are being kept must come after them. */
  const inTurn = oneByOne()
  const findAll = async <Record>(table: string) =>
    records<Record>(
      await database.run<Row>(`SELECT jsonStr FROM ${table} ORDER BY topped DESC, lastModifyTime DESC LIMIT ${PAGE}`),
    )

  return {
    keepInboxes(inboxes: Inbox[]) {
      const rows = inboxes.map(inbox => {
        const { idCode, topic, lastModifyTime, topped } = inbox
        return [idCode, getBeingId(topic), lastModifyTime ?? '', Number(topped), JSON.stringify(inbox)]
      })
      return keepAll(INBOXES, rows)
    },
    findInboxes: () => findAll<Inbox>(INBOXES),

    keepNotices: (notices: Receival[]) =>
      keepAll(
        NOTICES,
        notices.map(notice => [notice.idCode, '', notice.message.createTime ?? '', 0, JSON.stringify(notice)]),
      ),
    findNotices: () => findAll<Receival>(NOTICES),

    /**
     * Messages of one stretch. What is kept of a room has no holes: unless the stretch adjoins what is known, the known ones
     * go when there may be others between.
     */
    keepMessages: (topic: { idCode: string }, messages: Message[], adjoins: boolean) =>
      inTurn(async () => {
        const topicId = getBeingId(topic)
        const first = messages[0]?.idx
        if (!adjoins && first !== undefined)
          await database.run(
            `DELETE FROM ${RECEIVALS} WHERE topicId = ?1 AND NOT EXISTS (
            SELECT 1 FROM ${RECEIVALS} WHERE topicId = ?1 AND idx >= ?2)`,
            [topicId, first],
          )
        const rows = messages.map(message => [message.idCode, topicId, message.idx, JSON.stringify(message)])
        await database.run(insert(RECEIVALS, 4), [JSON.stringify(rows)])
      }),
    /** What was taken back is read no more on this device either, nor where others quote it. */
    changeMessage: (message: Message) =>
      inTurn(async () => {
        const values = [JSON.stringify(message), message.idCode]
        await database.run(`UPDATE ${RECEIVALS} SET jsonStr = ? WHERE idCode = ?`, values)
        await database.run(
          `UPDATE ${RECEIVALS} SET jsonStr = json_set(jsonStr, '$.preMessage', json(?))
          WHERE json_extract(jsonStr, '$.preMessage.idCode') = ?`,
          values,
        )
      }),
    /** The latest ones, or those before a place; oldest first. */
    findMessages: async (topic: { idCode: string }, before = Number.MAX_SAFE_INTEGER) =>
      records<Message>(
        await database.run<Row>(
          `SELECT jsonStr FROM ${RECEIVALS} WHERE topicId = ? AND idx < ? ORDER BY idx DESC LIMIT ${PAGE}`,
          [getBeingId(topic), before],
        ),
      ).reverse(),

    drop: () => database.drop(),
  }
}
export type MessageStore = Awaited<ReturnType<typeof openMessageStore>>
