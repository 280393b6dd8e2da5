import type { TeamRecord } from '@/model/teams'

/** A call about a team names it only: its members needn't travel to the server that sent them. */
export const aboutTeam = ({ idCode, classCodes }: TeamRecord) => ({
  object: { idCode, classCodes },
  tenant: { idCode },
})
