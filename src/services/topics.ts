import type { EventTopics } from '@/event/tags'
import type { PushCode_auth_logout } from '@/model/constants'
import type { DEvent } from '@/model/events'
import type { PushPayload } from './chat/im'
import type { SESSION_ENDED } from './reply'

type Nothing = Record<string, never>

/** What each tag of the bus carries. */
export interface Topics extends EventTopics {
  afterLogin: Nothing
  afterRegister: Nothing
  /** the user has signed in on another device */
  [PushCode_auth_logout]: Nothing
  [SESSION_ENDED]: Nothing
  'message.push': PushPayload
  /** a notification was tapped */
  'message.click': PushPayload
  /** the button beside a page's title has run */
  'durationevent-head-clicked': Partial<DEvent>
}
