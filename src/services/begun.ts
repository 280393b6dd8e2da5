import { storage } from '@/kit/storage'
import { toast } from '@/kit/voices'
import { DC } from './dc'
import { qnLogs } from './logs'
import { settingKeyHelpers } from './settingKeys'

const { getSettingKey_person } = settingKeyHelpers
const names = {
  messages: 'message_drafts',
  texts: 'text_drafts',
  comments: 'comment_drafts',
  lines: 'line_drafts',
  forms: 'form_drafts',
}

export const tellResumed = () => toast('已恢复未保存的内容')

/** What the user has begun to write, by the room or the record that it is for. */
export function begunIn<Words>(kind: keyof typeof names) {
  const key = () => getSettingKey_person(names[kind])
  const all = () => storage.get<Record<string, Words>>(key()) ?? {}
  return {
    of: (place: string): Words | undefined => all()[place],
    /** The same for an editor that goes on with it. */
    resume(place: string): Words | undefined {
      const words = all()[place]
      if (words) tellResumed()
      return words
    },
    /** A full storage costs no more than that. What closes after a sign-out has nothing to say any more. */
    keep(place: string, words: Words | undefined) {
      if (!DC.getSubject().idCode) return
      try {
        storage.set(key(), { ...all(), [place]: words })
      } catch (error) {
        qnLogs.log('保存草稿出错', error)
      }
    },
  }
}

/** It waits for him when another phone has signed him out here. Whoever signs out himself leaves nothing behind. */
export const forgetBegun = () => Object.values(names).forEach(name => storage.remove(getSettingKey_person(name)))
