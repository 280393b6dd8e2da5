import type { VoteContent } from '@/model/votes'
import { dialog } from '@/services/dialogs'

/** Sets a vote up and starts it. */
export const setUpVote = dialog<{ object: VoteContent }>('vote/dialogs/DlgVoteSettings')
