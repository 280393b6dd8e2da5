import * as codes from '@/model/auth'
import type { CaptchaVars, LoginRecord, PasswordLoginVars, RegisterVars, VerifyVars } from '@/model/auth'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { CallParams } from '@/services/params'
import { fillSubject } from '@/services/session'
import { clientInfo } from './clientInfo'

type With<Vars> = CallParams & { vars: Vars }

const { qnLogs } = $utils
const { executeFunction } = $utils.dataService

/** The device's data goes into the caller's own record, which may be sent again. */
const fromHere = <Vars extends object>({ vars, ...params }: With<Vars>) => ({
  ...params,
  vars: Object.assign(vars, clientInfo()),
})

async function showingFailure<Result>(answer: Promise<Result>) {
  try {
    return await answer
  } catch (error) {
    showFailure(error)
    throw error
  }
}

export async function login({ vars }: With<PasswordLoginVars>): Promise<LoginRecord> {
  const record = await showingFailure(executeFunction({ functionCode: codes.login }, fromHere({ vars }), true))
  fillSubject(record)
  return record
}

/** One-key login by the phone's own service. A new account has no name yet. */
export async function loginByVerify({ vars }: With<VerifyVars>): Promise<LoginRecord> {
  const { provider, accessToken, openid } = vars
  const record = await showingFailure(
    executeFunction({ functionCode: codes.loginByVerify }, fromHere({ vars: { provider, accessToken, openid } }), true),
  )
  fillSubject({ ...record, name: record.name ?? '' })
  return record
}

/** Signs in the web page whose code was scanned; this device stays as it is. */
export async function scanLogin({ vars }: With<{ guestName: string }>): Promise<unknown> {
  const reply = await showingFailure(executeFunction({ functionCode: codes.login4Token }, fromHere({ vars }), true))
  qnLogs.log('扫码登录成功')
  return reply
}

export async function checkLogin(): Promise<LoginRecord> {
  const record = await executeFunction({ functionCode: codes.checkLogin }, fromHere({ vars: {} }))
  fillSubject(record)
  return record
}

/** Answers nothing when the code is right but the account doesn't exist yet. */
export async function checkCaptcha(params: With<CaptchaVars>): Promise<LoginRecord | null> {
  const record = await executeFunction({ functionCode: codes.checkCaptcha }, fromHere(params), true)
  if (!record?.idCode) return null
  fillSubject(record)
  return record
}

/** Resolves with the failure too: a caller knows success by the record's `imId`. */
async function registerBy(code: typeof codes.register, params: With<RegisterVars>): Promise<LoginRecord> {
  try {
    const record = await executeFunction({ functionCode: code }, fromHere(params))
    fillSubject(record, true)
    return record
  } catch (error) {
    showFailure(error)
    return error as LoginRecord
  }
}

export const register = (params: With<RegisterVars>): Promise<LoginRecord> => registerBy(codes.register, params)
export const registerWithoutPassword = (params: With<RegisterVars>): Promise<LoginRecord> =>
  registerBy(codes.registerWithoutPassword, params)
