/*
 * Makes and keeps the invitation codes by which people join an event or team or become partners.
 * The sharing calls check the caller's right, build a default poster and go through shareOf, which
 * returns the share that stands or makes one. A second table, sharesEnded, bars single people from
 * codes that are still valid for others; removals fill it and triggers empty it. The end adds the
 * menu entries that show an event's code to its owners.
 */
import { GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import { newIdCode, type UserRecord } from '@/model/objects'
import {
  disableShare,
  posterOf,
  saveShareSettings,
  SHARE,
  shareEvent,
  shareMyself,
  shareMyselfWithSettings,
  shareTeam,
  type SharePoster,
  type ShareRecord,
} from '@/model/shares'
import { appAddress } from '../../appAddress'
import { answer, refuse, type Call } from '../../answers'
import { tables, triggers } from '../../db'
import { clientAction, eventAction, menu, MenuGroup } from '../../menus'
import type { TeamServer } from '../../teamServer'
import { eventRow, hasFixedMembers, inTemplate, Role, roleIn } from '../events/access'
import { whenOut } from '../events/leaving'
import { eventToStaff } from '../events/members'
import { treeOf } from '../events/places'
import type { EventRow } from '../events/tables'
import { teamFor, type TeamMemberRow, type TeamRow } from './teams'

// The partial index allows one valid share per sharer and target, while voided ones stay beside
// it. The upsert in shareOf names the same columns and condition and would fail without it.
tables(`
  CREATE TABLE IF NOT EXISTS shares (
    idCode TEXT PRIMARY KEY, kind TEXT NOT NULL, sharer TEXT NOT NULL, target TEXT NOT NULL, poster TEXT NOT NULL,
    voided INTEGER NOT NULL DEFAULT 0,
    -- of those from before nobody knows whether they were edited
    edited INTEGER NOT NULL DEFAULT 1
  ) WITHOUT ROWID;
  CREATE UNIQUE INDEX IF NOT EXISTS shares_valid ON shares (sharer, target) WHERE voided = 0;
  -- valid for everybody but him; an event itself stands here for whoever may not add himself
  CREATE TABLE IF NOT EXISTS sharesEnded (
    share TEXT NOT NULL, user TEXT NOT NULL, PRIMARY KEY (share, user)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS sharesEnded_by_user ON sharesEnded (user);
`)
/**
 * The target is an SQL expression such as NEW.event, not a value. What goes is the person's entry
 * for the target itself and his entries for shares that lead to it.
 */
const againValid = (target: string) => `BEGIN
  DELETE FROM sharesEnded WHERE user = NEW.user
    AND (share = ${target} OR EXISTS (SELECT 1 FROM shares WHERE shares.idCode = share AND target = ${target})); END;`
// Event members return as new rows, hence AFTER INSERT. Team members and partners keep their row
// with a flag, so there the change of the flag from 1 to 0 is watched.
triggers(`
  -- until he is taken in again
  CREATE TRIGGER IF NOT EXISTS eventShares_again AFTER INSERT ON eventMembers ${againValid('NEW.event')}
  CREATE TRIGGER IF NOT EXISTS teamShares_again AFTER UPDATE ON teamMembers WHEN NEW.left = 0 AND OLD.left = 1
    ${againValid('NEW.team')}
  CREATE TRIGGER IF NOT EXISTS partnerShares_again AFTER UPDATE ON partners WHEN NEW.ended = 0 AND OLD.ended = 1
    ${againValid('NEW.partner')}
`)

/** One valid share for each sharer and target: an event, a team, or the sharer himself. */
export interface ShareRow {
  idCode: string
  kind: 'event' | 'team' | 'partner'
  sharer: string
  /**
   * For a partner's code this is the sharer's own id.
   */
  target: string
  /**
   * A SharePoster as JSON text.
   */
  poster: string
}

/** Only what belongs to a poster: clients send their whole copies. */
const posterWith = (old: SharePoster, given: Partial<SharePoster> = {}): SharePoster => ({
  title: given.title ?? old.title,
  summary: given.summary ?? old.summary,
  remark: given.remark ?? old.remark,
  bgImageUrl: given.bgImageUrl ?? old.bgImageUrl,
  settings: { ...old.settings, ...given.settings },
})

/**
 * Clients get the code and its poster, but not the kind, sharer or target.
 */
const toShare = ({ idCode, poster }: ShareRow): ShareRecord => ({
  idCode,
  classCodes: [SHARE],
  ...(JSON.parse(poster) as SharePoster),
})

/**
 * Tells only that the code wasn't voided. Whether its sharer still has the right, and whether this
 * user is barred, isn't looked at here.
 */
export const validShare = ({ db }: Pick<TeamServer, 'db'>, idCode: string) =>
  db.get<ShareRow>('SELECT * FROM shares WHERE idCode = ? AND voided = 0', idCode)

/** Whoever was taken out of something comes back by a newer code, or when he is invited. */
export const endSharesFor = ({ db }: TeamServer, user: string, target: string) =>
  db.run(
    `INSERT OR IGNORE INTO sharesEnded (share, user) SELECT idCode, ? FROM shares WHERE voided = 0 AND target IN ${treeOf('?')}`,
    user,
    JSON.stringify([target]),
  )
whenOut((server, { user, by, from }) => {
  // Whoever leaves by himself may come back by the old code.
  if (user === by) return
  endSharesFor(server, user, from)
  // The event's own id goes into the share column beside the ids of real shares, and the trigger
  // on eventMembers removes both kinds.
  server.db.run('INSERT OR IGNORE INTO sharesEnded VALUES (?, ?)', from, user)
})

interface NewShare {
  kind: ShareRow['kind']
  sharer: UserRecord
  target: string
  poster: SharePoster
  given?: Partial<SharePoster>
  /**
   * Used only when a new row is made; a share that stands keeps its own id.
   */
  idCode?: string
}

/** The share that stands already keeps its poster when its owner has edited it, and says the present names otherwise. */
function shareOf({ db }: TeamServer, { idCode = newIdCode(SHARE), kind, sharer, target, poster, given }: NewShare) {
  // There are three outcomes: without a valid share a row is inserted, an unedited one gets the
  // new poster, and an edited one stays as it is. In the last two cases the new idCode is dropped.
  db.run(
    `INSERT INTO shares (idCode, kind, sharer, target, poster, edited) VALUES (?, ?, ?, ?, ?, 0)
      ON CONFLICT (sharer, target) WHERE voided = 0
      DO UPDATE SET poster = excluded.poster WHERE edited = 0`,
    idCode,
    kind,
    sharer.idCode,
    target,
    JSON.stringify(posterWith(poster, given)),
  )
  // Read back by sharer and target, because the row that stands may have another id than the one
  // just offered.
  return toShare(db.get('SELECT * FROM shares WHERE sharer = ? AND target = ? AND voided = 0', sharer.idCode, target)!)
}

type More = Pick<NewShare, 'given' | 'idCode'>

export function sharePerson(server: TeamServer, sharer: UserRecord, more: More = {}) {
  const poster = posterOf.partner(sharer.name ?? '')
  return shareOf(server, { kind: 'partner', sharer, target: sharer.idCode, poster, ...more })
}

export function shareEventRow(server: TeamServer, sharer: UserRecord, event: EventRow, more: More = {}) {
  const poster = posterOf.event(sharer.name ?? '', event.title)
  return shareOf(server, { kind: 'event', sharer, target: event.idCode, poster, ...more })
}

answer(shareMyself, ({ server, user }) => sharePerson(server, user))
// the list of partners sends its texts beside `vars`
answer(shareMyselfWithSettings, ({ server, user, body, vars }) =>
  sharePerson(server, user, { given: { ...body, ...vars } }),
)

/** Who has the code may join, so it takes the right to add members. */
answer(shareEvent, call => shareEventRow(call.server, call.user, eventToStaff(call), { given: call.vars }))

/** A knowledge team's code wins followers, and any other team's makes members, whom only administrators take in. */
export const maySignUp = ({ knowledge }: TeamRow, sharer?: TeamMemberRow) =>
  !!sharer && (!!knowledge || !!sharer.leader)

answer(shareTeam, call => {
  const { server, user: sharer, vars: given } = call
  const { team, me } = teamFor(call, call.object.idCode)
  // The right is asked for when the code is made. The exported maySignUp also takes a missing
  // member, and answers false for him.
  if (!maySignUp(team, me)) refuse('只有管理员才能执行此操作', 'team.forbidden')
  const poster = posterOf.team(sharer.name ?? '', team.name)
  return shareOf(server, { kind: 'team', sharer, target: team.idCode, poster, given })
})

function ownShare(call: Call) {
  const share = validShare(call, call.object.idCode ?? '')
  // An unknown code, a voided one and somebody else's are refused alike.
  if (share?.sharer !== call.user.idCode) refuse('邀请码不存在或已作废', 'share.notFound')
  return share
}

answer(saveShareSettings, call => {
  const { idCode, poster } = ownShare(call)
  // Fields that the client left out keep their stored values: a call with only a title changes the
  // title and nothing else.
  const saved = posterWith(JSON.parse(poster) as SharePoster, call.vars)
  // From now on shareOf no longer replaces the poster, so later renames don't show in it.
  call.db.run('UPDATE shares SET poster = ?, edited = 1 WHERE idCode = ?', JSON.stringify(saved), idCode)
})

// Voiding takes the row out of the partial index, so the next sharing makes a new code.
answer(disableShare, call => void call.db.run('UPDATE shares SET voided = 1 WHERE idCode = ?', ownShare(call).idCode))

/** The bare code of an invitation that stands, for whoever is in the same room. */
function plainCode({ db, server, user, asked }: Call, event: EventRow) {
  const stands = db.get(
    'SELECT 1 FROM shares WHERE sharer = ? AND target = ? AND voided = 0',
    user.idCode,
    event.idCode,
  )
  // Building the menu must not create a code, so the entry appears only when the user has shared
  // the event before.
  if (!stands) return []
  // A share stands at this point, so the call returns that code, with an unedited poster brought
  // up to the event's present title.
  const share = shareEventRow(server, user, event)
  const { title, summary, remark } = share
  const code = { info: `${appAddress(asked)}?s=${share.idCode}`, shareIdCode: share.idCode }
  return [
    clientAction('apps/common/gotoPage', '分享码', 'ea0f', 22, {
      defaultParameters: {
        view: { viewPath: 'durationevent/dialogs/DlgDEventQRCode' },
        ...code,
        title,
        summary,
        remark,
        owner: user.name,
      },
      clientOptions: { menuGroup: MenuGroup.share, noChange: true },
    }),
  ]
}

menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  // Only owners get the entries, and nobody does for an event in a template or with fixed members,
  // which a code couldn't add to.
  if (!row || roleIn(call, row) < Role.owner || inTemplate(call.server, row) || hasFixedMembers(row)) return []
  return [
    eventAction('showEventQrcode', '邀请码', 'ea0f', 21, {
      clientOptions: { menuGroup: MenuGroup.share, noChange: true },
    }),
    ...plainCode(call, row),
  ]
})
