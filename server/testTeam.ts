import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeEach } from 'vitest'
import type { ResultOf } from '@/model/codes'
import { FieldName_returnContent, RETURNCODE_SUCCESS } from '@/model/constants'
import { signVars } from '@/model/signing'
import { createServer } from '.'
import type { AnyCode } from './answers'
import { personId, type people } from './demo/people'
import { newSession, signIn } from './sessions'
import { writeDemoTeam } from './testDemo'

/** The client's own, so that its services can call this server too. */
const signingText = import.meta.env.VITE_SIGNING_TEXT

export type Name = (typeof people)[number][0]

/** A team server that begins each test of a file with the same demo team. Its people act over the service's own protocol. */
export function startTeam() {
  const folder = mkdtempSync(join(tmpdir(), 'vantrel-'))
  const dataDir = join(folder, 'data')
  const tokens = new Map<string, string>()
  let team: Awaited<ReturnType<typeof createServer>>

  const start = async () =>
    void (team = await createServer({ dataDir, dist: dataDir, signingText, print: line => console.error(line) }))

  beforeEach(async () => {
    await writeDemoTeam(dataDir)
    await start()
  })
  afterEach(async () => {
    await team.close()
    tokens.clear()
    rmSync(dataDir, { recursive: true })
  })
  afterAll(() => rmSync(folder, { recursive: true }))

  const tokenOf = (name: Name) => {
    if (!tokens.has(name)) {
      const session = newSession(team.server, name)
      signIn(team.server, session, personId(name))
      tokens.set(name, session.token)
    }
    return tokens.get(name)!
  }

  /** Answers what the code answers, or throws the server's refusal. A phone that asks again says so by the same id. */
  async function call<C extends AnyCode>(
    name: Name,
    code: C,
    condition: object = {},
    id?: string,
  ): Promise<ResultOf<C>> {
    const url = new URL(`/h5/service/rest/pellory_de_bff/v1/activity/exec/${code}`, team.url)
    if (id) url.searchParams.set('id', id)
    const reply = await fetch(url, {
      method: 'POST',
      headers: { 'Sorvik-Token': tokenOf(name) },
      body: JSON.stringify(signVars(signingText, code, '', condition)),
    })
    const body = (await reply.json()) as Record<string, unknown>
    const content = body[FieldName_returnContent] as { result: ResultOf<C>; message?: string; code?: string }
    if (body.returnCode !== RETURNCODE_SUCCESS)
      throw Object.assign(new Error(content?.message), { code: content?.code })
    return content.result
  }

  /** The same records, read by a new server. */
  async function restart() {
    await team.close()
    await start()
  }

  return {
    dataDir,
    restart,
    call,
    tokenOf,
    get server() {
      return team.server
    },
    get url() {
      return team.url
    },
  }
}
