import type { Topic } from '@/model/messages'
import type { UserRecord } from '@/model/objects'
import { dialog } from '@/services/dialogs'
import type { Person, SelectRow } from '@/apps/user/contacts/protocol'

type People = { persons: { user: UserRecord }[] }

/** The name of a new group, and its first people. */
export interface Named {
  title: string
  persons: SelectRow[]
}
/** Both may be given, as the user left them. */
export const nameTopic = dialog<{ object?: Topic; vars: { title: string; ticked: SelectRow[] } }, Named>(
  'message/dialogs/DlgNewTopic',
  { size: 'middle' },
)
export const renameTopic = dialog<{ object: Topic }, { object: Topic; vars: { title: string } }>(
  'message/dialogs/DlgSetTopicTitle',
  { size: 'middle' },
)
export const chooseTopic = dialog<object, { topic: Topic }>('message/dialogs/DlgSelectTopic', {
  size: 'middle',
})

interface InRoom {
  /** the room, or something that belongs to one */
  object?: Topic | { idCode: string; classCodes?: string[]; topic?: Topic }
  vars?: { topic?: Topic }
}
export const chooseChildTopic = dialog<InRoom, { topic: Topic }>('message/dialogs/DlgSelectChildTopic', {
  size: 'middle',
})

interface Receivers {
  topic?: Topic
  /** who was chosen before */
  persons?: (Person & { topic?: Topic })[]
  selectType?: string
}
/** Whom something is for: partners, or a group and whom it concerns there. */
export const chooseReceivers = dialog<{ vars: Receivers }, People & { topic?: Topic }>(
  'message/dialogs/DlgSelectTeam',
  { size: 'middle' },
)
