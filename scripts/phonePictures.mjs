// Draws the phone apps' icons and start pictures from the logo: node scripts/phonePictures.mjs
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright-core'
import { findChromium } from './browser.mjs'

const root = fileURLToPath(new URL('../', import.meta.url))
const android = `${root}android/app/src/main/res/`
const ios = `${root}ios/App/App/Assets.xcassets/`
const PAGE = '#F4F5F6'

const logo = readFileSync(`${root}public/static/logo.svg`, 'utf8')
const [, ground] = /<rect [^>]*fill="(#\w+)"/.exec(logo)
const strokes = [...logo.matchAll(/<path d="([^"]+)" stroke="#fff"(?: stroke-opacity="([^"]+)")?/g)]
const [, strokeWidth] = /stroke-width="(\d+)"/.exec(logo)

function save(path, content) {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, content)
}

/** Android's own vector format. The outer part of an icon may be cut off, so the logo's 96 units get a margin. */
const vector = (units, content) => `<?xml version="1.0" encoding="utf-8"?>
<vector xmlns:android="http://schemas.android.com/apk/res/android"
    android:width="108dp"
    android:height="108dp"
    android:viewportWidth="${units}"
    android:viewportHeight="${units}">
    <group
        android:translateX="${(units - 96) / 2}"
        android:translateY="${(units - 96) / 2}">
${content}    </group>
</vector>
`
const lines = strokes
  .map(
    ([, path, alpha = '1']) => `        <path
            android:pathData="${path}"
            android:strokeAlpha="${Number(alpha)}"
            android:strokeColor="#FFFFFF"
            android:strokeLineCap="round"
            android:strokeWidth="${strokeWidth}" />
`,
  )
  .join('')
const tile = `        <path
            android:fillColor="${ground}"
            android:pathData="M26,0h44a26,26 0 0 1 26,26v44a26,26 0 0 1 -26,26h-44a26,26 0 0 1 -26,-26v-44a26,26 0 0 1 26,-26z" />
`
save(`${android}drawable/icon_front.xml`, vector(144, lines))
save(`${android}drawable/start_picture.xml`, vector(216, tile + lines))

const browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] })
const page = await browser.newPage()

/** The logo in the middle of a square, with as much of the square's width as `share` says. */
async function draw(path, size, { corner = 26, share = 1, around = 'transparent' } = {}) {
  await page.setViewportSize({ width: size, height: size })
  const drawn = logo
    .replace(/rx="\d+"/, `rx="${corner}"`)
    .replace(/width="96" height="96"/, `width="100%" height="100%"`)
  await page.setContent(
    `<style>body{margin:0;height:100vh;display:grid;place-items:center;background:${around}}svg{width:${size * share}px;height:${size * share}px}</style>${drawn}`,
  )
  save(path, await page.screenshot({ omitBackground: around === 'transparent' }))
}

for (const [density, size] of Object.entries({ mdpi: 48, hdpi: 72, xhdpi: 96, xxhdpi: 144, xxxhdpi: 192 })) {
  await draw(`${android}mipmap-${density}/ic_launcher.png`, size, { share: 0.92 })
  await draw(`${android}mipmap-${density}/ic_launcher_round.png`, size, { corner: 48, share: 0.92 })
}
// the store refuses icons that can be seen through
await draw(`${ios}AppIcon.appiconset/AppIcon-512@2x.png`, 1024, { corner: 0, around: ground })
await draw(`${ios}Splash.imageset/splash.png`, 2732, { share: 0.08, around: PAGE })
await browser.close()
