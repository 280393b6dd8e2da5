import { tables, triggers } from '../../db'

/** What people have chosen. A copy of the event takes the options along and none of these. */
tables(`
  CREATE TABLE IF NOT EXISTS voteRecords (
    idCode TEXT PRIMARY KEY, vote TEXT NOT NULL, user TEXT NOT NULL, option TEXT, UNIQUE (vote, user)
  ) WITHOUT ROWID;
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS voteRecords_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM voteRecords WHERE vote = OLD.content;
  END;
`)

export interface VoteRecordRow {
  idCode: string
  vote: string
  user: string
  /** none for somebody who has abstained */
  option: string | null
}

/** Fields of a vote that lie in its link. Its options are lines of the content. */
export interface StoredVote {
  voteState?: number
  description?: string
  anonymous?: boolean
  publicResult?: boolean
}
