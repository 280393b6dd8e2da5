// Stands in for the native half of the packaged app: the built files at an address of their own, Capacitor's own bridge,
// and a phone that answers what the installed plugins offer.
import { existsSync, readFileSync, statSync } from 'node:fs'
import { extname, join } from 'node:path'
import type { BrowserContext, Page, Request } from 'playwright-core'
import { app } from '../harness'
import { pluginHeaders, type PhoneSystem, type PluginHeader } from './plugins'

export const PACKAGE = 'https://localhost/'

interface Call {
  pluginId: string
  methodName: string
  callbackId: string
  options?: Record<string, unknown>
}
type Reply = { data?: unknown } | { error: { message: string; code?: string } }
type Answer = (options: Record<string, unknown>) => Reply | Promise<Reply>

/** What the bridge script looks for in the page before it builds the rest. */
interface BridgeWindow {
  Capacitor: { fromNative?(reply: unknown): void } & Record<string, unknown>
  androidBridge?: { postMessage(json: string): void; onmessage?(event: { data: string }): void }
  webkit?: unknown
}

const bridges: Record<PhoneSystem, string> = {
  android: 'android/capacitor/src/main/assets/native-bridge.js',
  ios: 'ios/Capacitor/Capacitor/assets/native-bridge.js',
}
const types: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.js': 'application/javascript',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
}

/** As the native server of files does it: an address without a file's ending is the app's own page, whatever was asked. */
async function servePackage(context: BrowserContext) {
  await context.route(`${PACKAGE}**`, route => {
    const path = decodeURIComponent(new URL(route.request().url()).pathname)
    const file = join(app.dist, extname(path) ? path : 'index.html')
    if (!existsSync(file) || !statSync(file).isFile()) return route.fulfill({ status: 404 })
    return route.fulfill({ contentType: types[extname(file)], body: readFileSync(file) })
  })
}

/** Runs in the page, before any script of the app. */
function installBridge([system, headers, script]: [PhoneSystem, PluginHeader[], string]) {
  if (location.origin !== 'https://localhost') return
  const page = window as unknown as BridgeWindow
  const hear = (replies: object[]) => {
    for (const reply of replies)
      if (system === 'android') page.androidBridge?.onmessage?.({ data: JSON.stringify(reply) })
      else page.Capacitor.fromNative?.(reply)
  }
  const send = (json: string) =>
    void fetch('/to-native', { method: 'POST', body: json })
      .then(answer => answer.json())
      .then(hear)
  if (system === 'android') page.androidBridge = { postMessage: send }
  else page.webkit = { messageHandlers: { bridge: { postMessage: (call: unknown) => send(JSON.stringify(call)) } } }
  page.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {}, PluginHeaders: headers }
  // its web view takes every full screen back as soon as it is there
  if (system === 'android')
    document.addEventListener('fullscreenchange', () => document.fullscreenElement && void document.exitFullscreen())
  Object.assign(window, { WEBVIEW_SERVER_URL: location.origin })
  ;(0, eval)(script)
}

export class NativeSide {
  /** what the app asked of the phone, such as "Share.share" */
  readonly calls: { name: string; options: Record<string, unknown> }[] = []
  /** calls that no plugin of this system answers: on a phone they would wait for ever */
  readonly unanswered: string[] = []
  readonly clipboard: { value?: string } = {}
  private readonly keychain = new Map<string, unknown>()
  private readonly headers: PluginHeader[]
  private listeners = new Map<string, string>()
  private readonly retained = new Map<string, unknown[]>()
  private page?: Page

  constructor(
    readonly system: PhoneSystem,
    private readonly answers: Record<string, Answer> = {},
  ) {
    this.headers = pluginHeaders(system)
  }

  readonly prepare = async (context: BrowserContext) => {
    await servePackage(context)
    // Not by a binding: what the test itself runs in a page counts as a tap there, and a phone's answer is none.
    await context.route(`${PACKAGE}to-native`, async route => {
      await route.fulfill({ json: await this.hear(route.request()) }).catch(() => undefined)
    })
    const script = readFileSync(`node_modules/@capacitor/${bridges[this.system]}`, 'utf8')
    await context.addInitScript(installBridge, [this.system, this.headers, script] as [
      PhoneSystem,
      PluginHeader[],
      string,
    ])
  }

  /** How often the app asked for it. */
  count = (name: string) => this.calls.filter(call => call.name === name).length

  /** Changes what the phone answers from now on. */
  answer(name: string, answer: Answer) {
    this.answers[name] = answer
  }

  /** Something happens on the phone. What the app isn't listening for yet waits for it where the plugin keeps it. */
  async fire(event: string, data: unknown, isKept = false) {
    const heard = [...this.listeners].filter(([, name]) => name === event)
    if (!heard.length && isKept) this.retained.set(event, [...(this.retained.get(event) ?? []), data])
    for (const [callbackId] of heard) await this.tell({ callbackId, success: true, save: true, data })
  }

  /** The system ended the app, so nobody listens any more. */
  forgetApp() {
    this.listeners = new Map()
  }

  private async tell(reply: object) {
    const send = ([system, answered]: [PhoneSystem, object]) => {
      const { androidBridge, Capacitor } = window as unknown as BridgeWindow
      if (system === 'android') androidBridge?.onmessage?.({ data: JSON.stringify(answered) })
      else Capacitor.fromNative?.(answered)
    }
    // a page that is just being left hears nothing more
    await this.page?.evaluate(send, [this.system, reply] as [PhoneSystem, object]).catch(() => undefined)
  }

  /** What the app hears at once. */
  private async hear(request: Request): Promise<object[]> {
    this.page = request.frame().page()
    const { pluginId, methodName, callbackId, options = {} } = request.postDataJSON() as Call
    if (!pluginId || pluginId === 'Console') return []
    const name = `${pluginId}.${methodName}`
    if (methodName === 'addListener') {
      const event = `${pluginId}.${String(options.eventName)}`
      this.listeners.set(callbackId, event)
      const waiting = this.retained.get(event) ?? []
      this.retained.delete(event)
      return waiting.map(data => ({ callbackId, success: true, save: true, data }))
    }
    if (methodName === 'removeListener') {
      this.listeners.delete(String(options.callbackId))
      return []
    }
    this.calls.push({ name, options })
    const offered = this.headers.find(header => header.name === pluginId)?.methods.some(one => one.name === methodName)
    if (!offered) {
      this.unanswered.push(name)
      return []
    }
    const answered = await (this.answers[name] ?? this.usual[name] ?? (() => ({})))(options)
    const result = 'error' in answered ? { success: false, ...answered } : { success: true, ...answered }
    return [{ callbackId, pluginId, methodName, save: false, ...result }]
  }

  /** A phone whose owner allows everything. */
  private readonly usual: Record<string, Answer> = {
    'App.getInfo': () => ({ data: { name: 'Vantrel', id: 'com.vantrel.app', build: '1', version: '1.0' } }),
    'Camera.checkPermissions': () => ({ data: { camera: 'prompt', photos: 'granted' } }),
    'Camera.requestPermissions': () => ({ data: { camera: 'granted', photos: 'granted' } }),
    'CapacitorCalendar.checkPermission': () => ({ data: { result: 'prompt' } }),
    'CapacitorCalendar.requestFullCalendarAccess': () => ({ data: { result: 'granted' } }),
    'CapacitorCalendar.createEvent': () => ({ data: { id: '77' } }),
    'Clipboard.read': async () => {
      // an iPhone asks the user first, which takes the app's activity away until he answers
      if (this.system === 'ios')
        for (const isActive of [false, true]) await this.fire('App.appStateChange', { isActive })
      if (this.clipboard.value !== undefined) return { data: { value: this.clipboard.value, type: 'text/plain' } }
      return this.system === 'android' ? { error: { message: 'There is no data on the clipboard' } } : { data: {} }
    },
    'Device.getInfo': () => ({ data: { manufacturer: this.system === 'ios' ? 'Apple' : 'OPPO', model: 'Test' } }),
    'Filesystem.writeFile': ({ path }) => ({ data: { uri: `file:///cache/${encodeURIComponent(String(path))}` } }),
    'Media.getAlbumsPath': () => ({ data: { path: '/media' } }),
    'Microphone.checkPermissions': () => ({ data: { microphone: 'prompt' } }),
    'Microphone.requestPermissions': () => ({ data: { microphone: 'granted' } }),
    'PushNotifications.listChannels': () => ({ data: { channels: [] } }),
    'PushNotifications.register': () => {
      void this.fire('PushNotifications.registration', { value: 'push-1' })
      return {}
    },
    'SecureStorage.internalGetItem': ({ prefixedKey }) => ({
      data: { data: this.keychain.get(String(prefixedKey)) ?? null },
    }),
    'SecureStorage.internalSetItem': ({ prefixedKey, data }) => {
      this.keychain.set(String(prefixedKey), data)
      return {}
    },
    'SecureStorage.internalRemoveItem': ({ prefixedKey }) => ({
      data: { success: this.keychain.delete(String(prefixedKey)) },
    }),
  }
}
