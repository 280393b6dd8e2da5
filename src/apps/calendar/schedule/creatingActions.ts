import { whileLoading } from '@/components/page/underMark'
import type { DEvent } from '@/model/events'
import { newMemo } from '@/model/schedules'
import { create, createByWriting, openEvent, reportFailure } from '@/event/creating'
import { defaultSpace, forgetSpace } from '@/event/defaultSpace'
import type { CallParams } from '@/services/params'

type New = CallParams<{ startDate?: string; timeZone?: string }>

/** Lets the user write a new date and opens it. Rejects when he gives up. */
export async function addScheduleWithDialog(params: New = {}): Promise<DEvent> {
  const tenant = await defaultSpace()
  const memo = await createByWriting(newMemo, params, tenant).catch(refusal => {
    if (refusal) forgetSpace()
    throw refusal
  })
  await openEvent(memo, params.sender ?? undefined, params.events)
  return memo
}

export async function addSchedule({ vars }: New = {}): Promise<void> {
  const tenant = await defaultSpace()
  try {
    await openEvent(await whileLoading(() => create(newMemo, tenant, vars)))
  } catch (error) {
    forgetSpace()
    reportFailure(error)
  }
}
