import type { Based } from './based'
import { bff } from './codes'
import type { UserRecord } from './objects'

export const VoteClass = {
  Vote: 'kelbo.vote.content.Vote',
  Option: 'kelbo.vote.content.VoteOption',
  Record: 'kelbo.vote.content.VoteRecord',
} as const

type Named = { idCode: string }

export interface VoteOption extends Named {
  optionText?: string
  voteCount?: number
}

/** What somebody has chosen. Nobody learns who it was in an anonymous vote. */
export interface VoteRecord extends Named {
  user?: UserRecord
  options: Named[]
}

/** A vote in which everybody chooses one option. */
export interface VoteContent extends Named {
  /** above 0 once it has started */
  voteState?: number
  description?: string
  options?: VoteOption[]
  records?: VoteRecord[]
  /** the option for which the user who asks has voted */
  chosen?: string
  /** the counts are for the event's members only, and this user is none */
  hidesResult?: boolean
}

export const getVote = bff<Partial<VoteContent>, VoteContent>('kelbo.config.vote.bff.content.get')
export const addRecord = bff<{ vote: Named; user: Named }, VoteRecord>('kelbo.config.vote.bff.record.addRecord')
export const recordVote = bff<{ object: Named; options: Named[] }>('kelbo.config.vote.bff.record.recordVote')
/** Both at once, for the vote that the call names. */
export const castVote = bff<{ options: Named[] }>('kelbo.config.vote.bff.record.cast')

export const addOption = bff<{ vote: Named; text: string }, VoteOption>('kelbo.config.vote.bff.option.addOption')
export const updateOption = bff<{ object: Named; text: string } & Based<{ text: string }>>(
  'kelbo.config.vote.bff.option.updateOption',
)
export const removeOption = bff<{ object: Named }>('kelbo.config.vote.bff.option.removeOption')
type Described = Based<{ description: string }>
export const updateVote = bff<{ object: Named & { description?: string } } & Described>(
  'kelbo.config.vote.bff.vote.updateVote',
)
export const startVote = bff<
  {
    vote: Named & { description?: string }
    anonymous?: boolean
    /** also visitors of a public event see the counts */
    publicResult?: boolean
  } & Described
>('kelbo.config.vote.bff.vote.startVote')
