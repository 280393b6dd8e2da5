import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { dependencies, version } from '../package.json'

const read = (path: string) => readFileSync(path, 'utf8')
const plugins = Object.keys(dependencies).filter(
  name => /capac|cap(awesome|go)/.test(name) && name !== '@capacitor/core',
)

/** What is written in a plugin's folder for one system. */
const sourcesOf = (plugin: string, folder: string, endings: RegExp) =>
  readdirSync(`node_modules/${plugin}/${folder}`, { recursive: true, encoding: 'utf8' })
    .filter(path => endings.test(path) && !/Tests?\//.test(path))
    .map(path => read(`node_modules/${plugin}/${folder}/${path}`))
    .join('\n')

/** Only for public folders and for albums that other apps made, neither of which the app touches. */
const unused = /^(READ|WRITE)_EXTERNAL_STORAGE$|^READ_MEDIA_/

test.each(plugins)('Android allows what %s uses', plugin => {
  const named = sourcesOf(plugin, 'android/src/main', /\.(java|kt)$/).matchAll(/Manifest\.permission\.(\w+)/g)
  const needed = new Set([...named].map(([, name]) => name!).filter(name => !unused.test(name)))
  const declared = read('android/app/src/main/AndroidManifest.xml')
  expect([...needed].filter(name => !declared.includes(`"android.permission.${name}"`))).toEqual([])
})

/** iOS ends an app that uses one of these without having said why, and the store refuses it. */
const purposes: [used: RegExp, ...keys: string[]][] = [
  [/\bCNContactStore\b/, 'Contacts'],
  [/\bEKEventStore\b/, 'Calendars', 'CalendarsFullAccess'],
  [/requestFullAccessToReminders/, 'Reminders', 'RemindersFullAccess'],
  [/\bPHPhotoLibrary\b/, 'PhotoLibrary', 'PhotoLibraryAdd'],
  [/requestAccess\(for: \.video/, 'Camera'],
  [/requestRecordPermission|requestAccess\(for: \.audio/, 'Microphone'],
  [/\bCLLocationManager\b/, 'LocationWhenInUse'],
]

test.each(plugins)('iOS is told why %s is used', plugin => {
  const source = sourcesOf(plugin, 'ios', /\.(swift|m)$/)
  const named = read(`node_modules/${plugin}/README.md`).matchAll(/\bNS(\w+)UsageDescription/g)
  const needed = new Set([...named].map(([, name]) => name!))
  for (const [used, ...keys] of purposes) if (used.test(source)) keys.forEach(key => needed.add(key))
  const told = read('ios/App/App/Info.plist')
  expect(
    [...needed].filter(name => !new RegExp(`<key>NS${name}UsageDescription</key>\\s*<string>.`).test(told)),
  ).toEqual([])
})

test('Xcode builds the version that the package names', () => {
  const built = read('ios/App/App.xcodeproj/project.pbxproj').matchAll(/MARKETING_VERSION = ([^;]+)/g)
  expect(new Set([...built].map(([, named]) => named))).toEqual(new Set([version]))
})

test('both projects build with every installed plugin', () => {
  const generated = ['android/app/capacitor.build.gradle', 'android/capacitor.settings.gradle']
  const committed = generated.map(read)
  // what a build makes, which a fresh clone doesn't have
  for (const folder of ['dist-phone', 'android/app/src/main/assets']) mkdirSync(folder, { recursive: true })
  if (!existsSync('dist-phone/index.html')) writeFileSync('dist-phone/index.html', '')
  execFileSync('npx', ['cap', 'update', 'android'])
  expect(generated.map(read)).toEqual(committed)
  // on a Mac the same for iOS would install all pods
  const pods = read('ios/App/Podfile')
  expect(plugins.filter(plugin => !pods.includes(`node_modules/${plugin}'`))).toEqual([])
})
