/*
 * Sends a member's clock-ins and clock-outs one after the other and reads the attendance record.
 * Both kinds of clocking share one queue, while reading the record doesn't wait for it.
 */
import * as codes from '@/model/attendance'
import type { AttendanceRecord, ClockVars } from '@/model/attendance'
import type { BffCode } from '@/model/codes'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'

type OfWorkspace = CallParams<{ _tenant?: { idCode: string } }>

export const getRecord = (params: OfWorkspace): Promise<Reply<AttendanceRecord>> =>
  $utils.uiService.executeBffAction(codes.getRecord, { ...params, vars: params.vars ?? {} })

/**
 * The end of the queue. It starts out resolved, so the first call has nothing to wait for.
 */
let lastClock: Promise<unknown> = Promise.resolve()

/** The app may clock by itself while the member taps. Whoever comes second then hears that it is done. */
function clock(code: BffCode<ClockVars, void>, params: CallParams<ClockVars>): Promise<Reply<void>> {
  const call = () => $utils.uiService.executeBffAction(code, params)
  // Passed for both outcomes, so a failed clocking doesn't block the next; its own caller still
  // gets the failure.
  const answer = lastClock.then(call, call)
  lastClock = answer
  return answer
}

export const clockIn = (params: CallParams<ClockVars>): Promise<Reply<void>> => clock(codes.clockIn, params)
export const clockOut = (params: CallParams<ClockVars>): Promise<Reply<void>> => clock(codes.clockOut, params)
