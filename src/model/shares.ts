import { bff } from './codes'
import type { ObjectRecord } from './objects'

/** A text of the clipboard that holds this class is a share. */
export const SHARE = 'kelbo.share.Share'

export interface FontStyle {
  color: string
  fontSize: number
  fontWeight?: string
  textDecoration?: string
}

/** Where the app notes the link that it has copied itself: that is for others, so it isn't followed here. */
export const COPIED_SHARE = 'share.copied'

/** What is drawn and written round a share's QR code. */
export interface SharePoster {
  title: string
  /** describes the shared link */
  summary: string
  remark: string
  bgImageUrl: string
  settings: { backgroundColor: string; title: FontStyle; remark: FontStyle; showLogo: boolean }
}

/** How a share looks until its owner changes it. */
const newPoster = (title: string, summary: string, remark: string): SharePoster => ({
  title,
  summary,
  remark,
  bgImageUrl: '',
  settings: {
    backgroundColor: '#7ACBDC',
    title: { color: 'white', fontSize: 32 },
    remark: { color: 'white', fontSize: 24 },
    showLogo: true,
  },
})

/** What the three kinds of shares say. */
export const posterOf = {
  partner: (user: string) => newPoster('伙伴邀请码', `【${user}】邀请你一起Vantrel。`, '扫码下载，互加伙伴'),
  event: (user: string, title: string) => newPoster('事项邀请码', `【${user}】邀请你加入：${title}`, title),
  team: (user: string, name: string) => newPoster('分享码', `【${user}】邀请你关注：${name}`, name),
}

/** An invitation to whoever has its code, which is its id. */
export type ShareRecord = ObjectRecord & SharePoster

/** Without an object the code led nowhere, and the message says why. */
export interface ShareReply {
  message?: string
  object?: ObjectRecord
  /** the object's page is to open */
  enterField?: boolean
}

/** Texts and colours for a share that is made now. One that exists keeps its own. */
type Defaults = Partial<SharePoster>

export const shareMyself = bff<void, ShareRecord>('kelbo.config.share.bff.friend.share')
export const shareMyselfWithSettings = bff<Defaults, ShareRecord>('kelbo.config.share.bff.friend.shareWithSettings')
export const shareEvent = bff<Defaults, ShareRecord>('kelbo.config.share.bff.event.shareWithSettings')
export const shareTeam = bff<Defaults, ShareRecord>('kelbo.config.share.bff.team.shareWithSettings')
export const saveShareSettings = bff<Defaults>('kelbo.config.share.bff.setShareSettings')
export const disableShare = bff('kelbo.config.share.bff.disable')

export const applyShareCode = bff<void, ShareReply>('kelbo.config.share.bff.apply')
/** The same for an account that begins with the share. */
export const applyShareAtRegister = bff<void, ShareReply>('kelbo.config.share.bff.applyWithRegister')
