import { storage } from '@/kit/storage'
import * as codes from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import { create, createWithName, openEvent, reportFailure, whileLoading } from '../creating'
import { selectSpace } from './spaces'

const spaceKey = () => $utils.getSettingKey_person('global.default.space')

/** Drafts go where the last one went. */
async function defaultSpace(): Promise<{ idCode: string }> {
  const known = storage.get<string>(spaceKey())
  if (known) return { idCode: known }
  const { idCode } = await selectSpace()
  storage.set(spaceKey(), idCode)
  return { idCode }
}

/** The workspace may be the reason, so the next draft asks again. */
const forgetSpace = () => storage.set(spaceKey(), '')

export async function newDraft(): Promise<void> {
  const tenant = await defaultSpace()
  try {
    const draft = await whileLoading(() => create(codes.newDraft, tenant))
    if (draft) await openEvent(draft)
  } catch (error) {
    forgetSpace()
    reportFailure(error)
  }
}

/** These reject when the user gives up; nothing is made then. */
export async function newDraftWithDialog(params: CallParams = {}): Promise<DEvent> {
  const tenant = await defaultSpace()
  try {
    return await createWithName(codes.newDraft, params, tenant)
  } catch (error) {
    forgetSpace()
    throw error
  }
}

export async function newConferenceWithDialog(params: CallParams = {}): Promise<DEvent> {
  const tenant = await selectSpace()
  const conference = await createWithName(codes.newConference, params, tenant)
  await openEvent(conference)
  return conference
}

export async function newProjectWithDialog(params: CallParams = {}): Promise<DEvent> {
  const tenant = await selectSpace()
  const project = await createWithName(codes.newEvent, params, tenant)
  await openEvent(project)
  return project
}

/** The event's page can't change a title yet, so the name is asked for here as well. */
export async function newProject(params?: CallParams): Promise<void> {
  await newProjectWithDialog(params)
}

export async function newTemplate(): Promise<DEvent | undefined> {
  const tenant = await selectSpace()
  try {
    return await whileLoading(() => create(codes.newTemplate, tenant))
  } catch (error) {
    reportFailure(error)
  }
}

/** Makes a sub-event a project of its own; where it stood, a reference stays. */
export async function toRoot({ object }: CallParams): Promise<void> {
  const tenant = await selectSpace()
  const vars = { _tenant: { idCode: tenant.idCode }, keepRefer: true }
  try {
    await whileLoading(() =>
      $utils.uiService.executeBffAction(codes.setAsRoot, { object: { idCode: object?.idCode }, vars }),
    )
  } catch (error) {
    reportFailure(error)
    return Promise.reject()
  }
}
