/*
 * Asks the server for the dashboard of a span of time; its type makes both start and end
 * obligatory.
 */
import * as codes from '@/model/home'
import type { Dashboard } from '@/model/home'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'

type Day = { startTime: string; endTime: string }

export const getDashboard = (params: CallParams<Day> & { vars: Day }): Promise<Reply<Dashboard>> =>
  $utils.uiService.executeBffAction(codes.getDashboard, params)
