import * as codes from '@/model/home'
import type { ListEvent } from '@/model/home'
import { $utils } from '@/services'

const isMine = ({ creator }: ListEvent) => creator?.idCode === $utils.DC.getSubject().idCode
const isFinished = ({ state }: ListEvent) => state === 1

/** Whose query answers a tab's pages, and which projects belong there. The topped ones of all tabs come in one answer. */
export const projectTabs = [
  { name: '全部', code: codes.projectListAll, holds: (row: ListEvent) => !isFinished(row) },
  { name: '我创建', code: codes.projectListMine, holds: (row: ListEvent) => isMine(row) && !isFinished(row) },
  { name: '我参与', code: codes.projectListJoined, holds: (row: ListEvent) => !isMine(row) && !isFinished(row) },
  { name: '已完成', code: codes.projectListFinished, holds: (row: ListEvent) => isMine(row) && isFinished(row) },
]
export const MINE = 1
export const FINISHED = 3
