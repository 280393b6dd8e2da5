import { storage } from '@/kit/storage'
import { settingKeyHelpers } from './settingKeys'

const { getSettingKey_person } = settingKeyHelpers
const names = {
  messages: 'message_drafts',
  texts: 'text_drafts',
  comments: 'comment_drafts',
  lines: 'line_drafts',
  forms: 'form_drafts',
}
export type BegunKind = keyof typeof names

/** Where the phone keeps what the user has begun. Signing in and out needs no more of it, and the login page waits. */
export const begunKey = (kind: BegunKind) => getSettingKey_person(names[kind])

/** The user has signed out himself, maybe in another tab. */
const LEFT = 'signed_out'
export const hasLeft = () => !!storage.get(getSettingKey_person(LEFT))
/** He is back. */
export const mayBegin = () => storage.remove(getSettingKey_person(LEFT))

/** It waits for him when another phone has signed him out here. Whoever signs out himself leaves nothing behind. */
export function forgetBegun() {
  for (const name of Object.values(names)) storage.remove(getSettingKey_person(name))
  storage.set(getSettingKey_person(LEFT), true)
}
