import * as codes from '@/model/home'
import type { Banner, Dashboard } from '@/model/home'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'

type Day = { startTime: string; endTime: string }

export const getDashboard = (params: CallParams<Day> & { vars: Day }): Promise<Reply<Dashboard>> =>
  $utils.uiService.executeBffAction(codes.getDashboard, params)

/** What the service tells everybody. */
export const getBanner = (params: CallParams): Promise<Reply<Banner>> =>
  $utils.uiService.executeBffAction(codes.getBanner, params)
