import * as codes from '@/model/attendance'
import type { AttendanceRecord, ClockVars } from '@/model/attendance'
import type { BffCode } from '@/model/codes'
import { $utils } from '@/services'
import { oneByOne } from '@/services/oneByOne'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'

type ClockParams = CallParams & { vars: ClockVars }
type OfWorkspace = CallParams<{ _tenant?: { idCode: string } }>

export const getRecord = (params: OfWorkspace): Promise<Reply<AttendanceRecord>> =>
  $utils.uiService.executeBffAction(codes.getRecord, { ...params, vars: params.vars ?? {} })

/** The app may clock by itself while the member taps. Whoever comes second then hears that it is done. */
const inTurn = oneByOne()
const clock = (code: BffCode<ClockVars, void>, params: ClockParams): Promise<Reply<void>> =>
  inTurn(() => $utils.uiService.executeBffAction(code, params))

export const clockIn = (params: ClockParams): Promise<Reply<void>> => clock(codes.clockIn, params)
export const clockOut = (params: ClockParams): Promise<Reply<void>> => clock(codes.clockOut, params)
