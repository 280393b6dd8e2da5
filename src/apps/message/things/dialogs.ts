import type { TopEvent, Topic } from '@/model/messages'
import { dialog } from '@/services/dialogs'

/** One of a project's tasks, to talk about it. */
export const chooseTask = dialog<{ vars: { topic: Topic } }, { task: TopEvent }>('message/dialogs/DlgSelectTask', {
  size: 'middle',
})
