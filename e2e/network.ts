import type { BrowserContext, Page, WebSocketRoute } from 'playwright-core'

const API = /\/(?:h5\/service|higress)\//
const sockets = new WeakMap<
  BrowserContext,
  { open: Set<WebSocketRoute>; dead: WeakSet<WebSocketRoute>; cut: boolean }
>()

/** A socket that stands already can only be cut by whoever watched it open, so this runs before the first page. */
export async function watchNetwork(context: BrowserContext) {
  const line = { open: new Set<WebSocketRoute>(), dead: new WeakSet<WebSocketRoute>(), cut: false }
  sockets.set(context, line)
  await context.routeWebSocket(API, socket => {
    if (line.cut) return void socket.close()
    const server = socket.connectToServer()
    server.onMessage(message => line.dead.has(socket) || socket.send(message))
    line.open.add(socket)
  })
}

/** The team server is gone for this phone, while the app's own files still load. */
export async function cutNetwork(context: BrowserContext) {
  const line = sockets.get(context)!
  line.cut = true
  for (const socket of line.open) await socket.close()
  line.open.clear()
  await context.route(API, route => route.abort('connectionrefused'))
}

/** What is pushed gets lost without a word, until the phone connects anew. */
export function silencePushes(context: BrowserContext) {
  const line = sockets.get(context)!
  for (const socket of line.open) line.dead.add(socket)
}

/** Each call to the team server takes that much longer. */
export const slowNetwork = (context: BrowserContext, delay: number) =>
  context.route(API, async route => {
    await new Promise(resolve => setTimeout(resolve, delay))
    // the network may be quick again, or the phone gone
    await route.continue().catch(() => undefined)
  })

/** The server works at once, but each of its answers is that long on its way, and tells of how things were before. */
export const holdAnswers = (context: BrowserContext, delay = 2000) =>
  context.route(API, async route => {
    const response = await route.fetch().catch(() => undefined)
    await new Promise(resolve => setTimeout(resolve, delay))
    await (response ? route.fulfill({ response }) : route.abort()).catch(() => undefined)
  })

/** What the server answers to such calls stays on its way until the returned function lets it go on. */
export async function holdBack(phone: Page, calls: RegExp) {
  let isHeld = true
  let release = () => {}
  const released = new Promise<void>(resolve => (release = resolve))
  await phone.route(calls, async route => {
    if (!isHeld) return route.fallback()
    const response = await route.fetch()
    await released
    await route.fulfill({ response })
  })
  return () => {
    isHeld = false
    release()
  }
}

/** Of three calls one never arrives, and the answer to another one is lost after the server has worked. */
export const spoilNetwork = (context: BrowserContext, roll: () => number) =>
  context.route(API, async route => {
    const luck = Math.floor(roll() * 3)
    if (luck === 0) return route.continue()
    if (luck === 1) await route.fetch().catch(() => undefined)
    // the phone may have given up meanwhile
    await route.abort('connectionreset').catch(() => undefined)
  })

export async function restoreNetwork(context: BrowserContext) {
  sockets.get(context)!.cut = false
  await context.unroute(API)
}
