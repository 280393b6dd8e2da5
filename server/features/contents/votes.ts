import * as codes from '@/model/votes'
import { VoteClass, type VoteContent, type VoteRecord } from '@/model/votes'
import { MessageTag } from '@/model/messageCards'
import { newIdCode } from '@/model/objects'
import { answer, refuse, type Call } from '../../answers'
import { rewritten } from '../../rewritten'
import { messageCard, operation } from '../chat/cards'
import { contentStore } from './contentStore'
import { eventRow, Role, roleIn } from '../events/access'
import { addableKind } from '../events/adding'
import { contentForm } from '../events/kinds'
import type { ContentRow, ItemRow } from '../events/tables'
import { addItem } from '../events/write'
import type { StoredVote, VoteRecordRow } from './voteTables'

type Caller = Pick<Call, 'server' | 'user'>
type NamedRecord = VoteRecordRow & { name: string; avatar: string }

addableKind(
  VoteClass.Vote,
  { title: '投票', icon: 'ea07', viewPath: 'apps/vote/cards/CrdVote', contentPosition: 2 },
  { order: 60 },
)

const votes = contentStore<StoredVote>(VoteClass.Vote)

/** An anonymous vote is told in the order of its records' chance ids, which says nothing about who came when. */
const toRecord =
  (anonymous?: boolean) =>
  ({ idCode, user, name, avatar, option }: NamedRecord): VoteRecord => ({
    idCode,
    ...(!anonymous && { user: { idCode: user, name, avatar } }),
    options: option ? [{ idCode: option }] : [],
  })

const RECORDS = 'SELECT voteRecords.*, name, avatar FROM voteRecords JOIN users ON users.idCode = user'

function voteFor(caller: Caller, stored: StoredVote, link: ContentRow): VoteContent {
  const { db } = caller.server
  const { publicResult, anonymous, ...shown } = stored
  const hidesResult = !publicResult && roleIn(caller, eventRow(caller.server, link.event)!) <= Role.reader
  const records = hidesResult
    ? []
    : db.all<NamedRecord>(`${RECORDS} WHERE vote = ? ORDER BY voteRecords.idCode`, link.content)
  const options = db.all<ItemRow>('SELECT * FROM listItems WHERE list = ? ORDER BY position, rowid', link.content)
  return {
    ...shown,
    idCode: link.content,
    options: options.map(({ idCode, title }) => ({
      idCode,
      optionText: title,
      ...(!hidesResult && { voteCount: records.filter(({ option }) => option === idCode).length }),
    })),
    records: records.map(toRecord(anonymous)),
    ...(hidesResult && { hidesResult }),
  }
}
contentForm(VoteClass.Vote, (stored, link, caller) => voteFor(caller, stored, link))

/** Told to nobody else, and so no part of the content, which others may find in a snapshot. */
const chosenBy = ({ db, user }: Call, vote: string) =>
  db.get<VoteRecordRow>('SELECT * FROM voteRecords WHERE vote = ? AND user = ?', vote, user.idCode)?.option ?? ''

answer(codes.getVote, call => {
  const { stored, link } = votes.seen(call, call.object.idCode ? call.object : call.vars)
  return { ...voteFor(call, stored, link), chosen: chosenBy(call, link.content) }
})

answer(codes.addOption, call => {
  const found = votes.open(call, call.vars.vote)
  const { idCode } = addItem(call.server, {
    list: found.link.content,
    kind: VoteClass.Option,
    creator: call.user.idCode,
    title: String(call.vars.text ?? ''),
  })
  return { idCode }
})

function optionFor(call: Call, object: { idCode?: string }) {
  const option = call.db.get<ItemRow>('SELECT * FROM listItems WHERE idCode = ?', object?.idCode ?? '')
  if (!option) refuse('选项不存在或已被删除', 'vote.noOption')
  return { option, ...votes.open(call, { idCode: option.list }) }
}

answer(codes.updateOption, call => {
  const { option } = optionFor(call, call.vars.object)
  const text = rewritten(option.title, String(call.vars.text ?? ''), call.vars._base?.text)
  call.db.run('UPDATE listItems SET title = ? WHERE idCode = ?', text, option.idCode)
})

answer(codes.removeOption, call => {
  const { option, link } = optionFor(call, call.vars.object)
  const { count } = call.db.get<{ count: number }>(
    'SELECT count(*) AS count FROM listItems WHERE list = ?',
    link.content,
  )!
  if (count < 2) refuse('至少保留一个选项')
  call.db.transaction(() => {
    call.db.run('DELETE FROM voteRecords WHERE option = ? AND vote = ?', option.idCode, link.content)
    call.db.run('DELETE FROM listItems WHERE idCode = ?', option.idCode)
  })
})

answer(codes.updateVote, call => {
  const { object, _base: base } = call.vars
  const found = votes.open(call, object)
  const description = rewritten(found.stored.description, String(object.description ?? ''), base?.description)
  votes.save(call, found, { ...found.stored, description })
})

/**
 * A vote that has started may be started again, with its options and settings as they are now. Whoever voted unnamed
 * stays unnamed.
 */
answer(codes.startVote, call => {
  const { vote, anonymous, publicResult, _base: base } = call.vars
  const found = votes.open(call, vote)
  const { stored, link } = found
  if (!call.db.get(`SELECT 1 FROM listItems WHERE list = ? AND trim(title) <> ''`, link.content))
    refuse('请填写至少一个选项')
  const wasPromised = stored.anonymous && !!call.db.get('SELECT 1 FROM voteRecords WHERE vote = ?', link.content)
  votes.save(call, found, {
    ...stored,
    voteState: 1,
    description: rewritten(stored.description, String(vote.description ?? stored.description ?? ''), base?.description),
    anonymous: !!anonymous || wasPromised,
    publicResult: !!publicResult,
  })
})

/** Everybody who sees the event may vote, with one voice. */
function votingIn(call: Call, object: { idCode?: string }) {
  const { link, stored } = votes.seen(call, object)
  if (link.locked) refuse('内容已锁定，不能修改', 'content.locked')
  if (!((stored.voteState ?? 0) > 0)) refuse('投票还没有开始', 'vote.notStarted')
  return { link, stored }
}

function ownRecord({ db, user }: Call, vote: string) {
  db.insert('voteRecords', { idCode: newIdCode(VoteClass.Record), vote, user: user.idCode }, 'ignore')
  return db.get<NamedRecord>(`${RECORDS} WHERE vote = ? AND user = ?`, vote, user.idCode)!
}
answer(codes.addRecord, call => {
  const { link, stored } = votingIn(call, call.vars.vote)
  return toRecord(stored.anonymous)(ownRecord(call, link.content))
})

answer(codes.recordVote, call => {
  const record = call.db.get<VoteRecordRow>(
    'SELECT * FROM voteRecords WHERE idCode = ? AND user = ?',
    call.vars.object?.idCode ?? '',
    call.user.idCode,
  )
  if (!record) refuse('只能提交自己的投票', 'vote.forbidden')
  votingIn(call, { idCode: record.vote })
  choose(call, record, call.vars.options)
})

function choose({ db }: Call, record: Pick<VoteRecordRow, 'idCode' | 'vote'>, options: { idCode: string }[] = []) {
  const [option, another] = options
  if (another) refuse('只能选择一个选项')
  const isThere = !option || db.get('SELECT 1 FROM listItems WHERE idCode = ? AND list = ?', option.idCode, record.vote)
  if (!isThere) refuse('选项不存在或已被删除', 'vote.noOption')
  db.run('UPDATE voteRecords SET option = ? WHERE idCode = ?', option?.idCode ?? null, record.idCode)
}

/** Votes are also cast where people talk about them. */
answer(codes.castVote, call => {
  const { link } = votingIn(call, call.object)
  choose(call, ownRecord(call, link.content), call.vars.options)
})
messageCard(VoteClass.Vote, MessageTag.options, (call, idCode) => {
  const { stored, link } = votes.seen(call, { idCode })
  const { options = [] } = voteFor(call, stored, link)
  const chosen = chosenBy(call, link.content)
  return {
    title: link.title,
    optionList: options
      .filter(({ optionText }) => optionText?.trim())
      .map(({ idCode: option, optionText }) => ({
        idCode: option,
        name: optionText,
        selected: option === chosen,
        selectedResult: { idCode: option },
      })),
    operations: { operationList: [operation(codes.castVote, '投票', { objectExpression: { idCode } })] },
    single: true,
    paramCode: 'options',
    disabled: !!chosen,
  }
})
