/*
 * Reads the native sources of the installed plugins and derives from them which methods each one
 * offers on a system. `pluginHeaders` picks packages by name, `sourcesOf` loads their files, and
 * each file that declares a plugin becomes one header. Paths are relative, so the run has to start
 * in the project's root.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dependencies } from '../../package.json'

export type PhoneSystem = 'android' | 'ios'

export interface PluginHeader {
  name: string
  /**
   * Without `rtype` the bridge passes a callback that can be called for each event, where a
   * promise would settle just once.
   */
  methods: { name: string; rtype?: 'promise' }[]
}

/** Every plugin has these from Capacitor itself. */
const inherited = ['addListener', 'removeListener', 'removeAllListeners', 'checkPermissions', 'requestPermissions']

/**
 * The method patterns need `g`, as `matchAll` throws without it. The plugin patterns must not have
 * it, or `exec` would start the next file where it stopped in the last.
 */
const languages = {
  android: {
    folder: 'android/src/main',
    file: /\.(java|kt)$/,
    plugin: /@CapacitorPlugin\s*\([^)]*?name\s*=\s*"(\w+)"/s,
    method:
      /@PluginMethod(?:\([^)]*\))?\s+(?:@\w+(?:\([^)]*\))?\s+)*(?:public\s+|override\s+|final\s+)*(?:void|fun)\s+(\w+)\s*\(/g,
  },
  ios: {
    folder: 'ios',
    file: /\.(swift|m)$/,
    plugin: /jsName\s*=\s*"(\w+)"|CAP_PLUGIN\(\w+,\s*"(\w+)"/,
    method: /(?:CAPPluginMethod|\.init)\(name:\s*"(\w+)"|(?:CAP_PLUGIN_METHOD\(|\.init\(#selector\()(\w+)/g,
  },
}

function sourcesOf(plugin: string, { folder, file }: (typeof languages)[PhoneSystem]) {
  const root = `node_modules/${plugin}/${folder}`
  return readdirSync(root, { recursive: true, encoding: 'utf8' })
    .filter(path => file.test(path) && !/Tests?\//.test(path))
    .map(path => readFileSync(`${root}/${path}`, 'utf8'))
}

/** What the installed plugins' native sources offer, as the native side tells the page at its start. */
export function pluginHeaders(system: PhoneSystem): PluginHeader[] {
  const language = languages[system]
  return Object.keys(dependencies)
    .filter(name => /capac|cap(awesome|go)/.test(name) && name !== '@capacitor/core')
    .flatMap(name => sourcesOf(name, language))
    .flatMap(source => {
      const named = language.plugin.exec(source)
      const name = named?.[1] ?? named?.[2]
      if (!name) return []
      const own = [...source.matchAll(language.method)].map(([, first, second]) => first ?? second!)
      const methods = [...new Set([...own, ...inherited])].map(method =>
        method === 'addListener' || method === 'removeListener'
          ? { name: method }
          : { name: method, rtype: 'promise' as const },
      )
      return [{ name, methods }]
    })
}
