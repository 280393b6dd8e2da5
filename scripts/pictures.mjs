// Draws the pictures under public/static that need a file of their own: node scripts/pictures.mjs
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import * as icons from '@tabler/icons-vue'
import { chromium } from 'playwright-core'
import { h } from 'vue'
import { renderToString } from 'vue/server-renderer'
import { findChromium } from './browser.mjs'

const folder = fileURLToPath(new URL('../public/static/', import.meta.url))

const tints = {
  blue: ['#E6EEF8', '#2F78C4'],
  sky: ['#E4F2FB', '#1286C4'],
  amber: ['#F9EFE2', '#BF7A22'],
  teal: ['#E5F1EE', '#2F958C'],
  violet: ['#ECEAF8', '#7D6BBD'],
  rose: ['#F8E9EE', '#B8628A'],
  green: ['#E9F1E6', '#5D9656'],
  coral: ['#FAEAE6', '#C4614A'],
  grey: ['#ECEEF0', '#6E7580'],
}

const svg = (size, content) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 96 96">${content}</svg>`

const icon = async (name, { size = 46, stroke = 1.6, color }) =>
  (await renderToString(h(icons[`Icon${name}`], { size, strokeWidth: stroke, color }))).replace(
    '<svg ',
    `<svg x="${(96 - size) / 2}" y="${(96 - size) / 2}" `,
  )

/** An icon in the middle of a pale square; whoever shows it rounds the corners. */
const tinted = async (name, tint, size) =>
  svg(
    192,
    `<rect width="96" height="96" fill="${tints[tint][0]}"/>${await icon(name, { size, color: tints[tint][1] })}`,
  )

/** Wide enough for any window. Its drawing stands at the right, where narrow ones still see it, and leaves room for a text. */
const banner = async (
  name,
  tint,
) => `<svg xmlns="http://www.w3.org/2000/svg" width="1472" height="220" viewBox="0 0 736 110">
  <rect width="736" height="110" fill="${tints[tint][0]}"/><circle cx="668" cy="62" r="74" fill="#fff" fill-opacity=".6"/>
  <svg x="620" y="7" width="96" height="96">${await icon(name, { size: 60, stroke: 0.8, color: tints[tint][1] })}</svg></svg>`

const disc = async (name, color, size = 62) =>
  svg(96, `<circle cx="48" cy="48" r="46" fill="${color}"/>${await icon(name, { size, stroke: 2.4, color: '#fff' })}`)

const bare = (name, color) => icon(name, { size: 84, stroke: 1.6, color }).then(drawn => svg(192, drawn))

const folderPicture = svg(
  192,
  `<rect width="96" height="96" fill="#E4F2FB"/>
   <path d="M22 36a5 5 0 0 1 5-5h14l6 6h22a5 5 0 0 1 5 5v8H22z" fill="#62B2E0"/>
   <path d="M22 44h52v19a5 5 0 0 1-5 5H27a5 5 0 0 1-5-5z" fill="#8FCBEC"/>`,
)

const mark = `<path d="M27 31 48 68" stroke="#fff" stroke-opacity=".55"/><path d="M69 31 48 68" stroke="#fff"/>`
const logo = (corner, size = 192) =>
  svg(
    size,
    `<rect width="96" height="96" rx="${corner}" fill="#1296DB"/><g fill="none" stroke-width="12" stroke-linecap="round">${mark}</g>`,
  )

const person = svg(
  192,
  `<rect width="96" height="96" fill="#D6DADE"/><circle cx="48" cy="37" r="16" fill="#fff"/><path d="M16 96c0-22 14-34 32-34s32 12 32 34z" fill="#fff"/>`,
)

const emptyList = readFileSync(new URL('../src/components/base/empty.svg', import.meta.url), 'utf8')

const sky = `<svg xmlns="http://www.w3.org/2000/svg" width="1170" height="600" viewBox="0 0 390 200">
  <rect width="390" height="200" fill="#DCEEF9"/><circle cx="318" cy="52" r="24" fill="#FFF3D6"/>
  <g fill="#fff" fill-opacity=".8"><path d="M38 92a17 17 0 0 1 3-34 26 26 0 0 1 49-5 20 20 0 0 1 12 39z"/>
  <path d="M214 134a14 14 0 0 1 2-28 21 21 0 0 1 40-4 16 16 0 0 1 10 32z"/></g>
  <path d="M0 168c70-34 130-30 196-10s130 18 194-12v54H0z" fill="#F4F5F6"/></svg>`

/**
 * The desktop page lays the app over the screen: 348 by 745, 13 from the left and 43 from the top. Above and below the
 * phone the picture is empty, since a window of 800 cuts 10 off at each end.
 */
const phone = `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="1640" viewBox="0 0 375 820">
  <rect y="12" width="375" height="796" rx="44" fill="#2B313A"/>
  <rect x="3" y="15" width="369" height="790" rx="41" fill="#14181D"/>
  <rect x="13" y="43" width="348" height="745" rx="20" fill="#F4F5F6"/>
  <rect x="160" y="26" width="46" height="5" rx="2.5" fill="#343B45"/><circle cx="222" cy="28.5" r="4" fill="#343B45"/>
  <circle cx="222" cy="28.5" r="1.5" fill="#1286C4"/></svg>`

const desk = `<svg xmlns="http://www.w3.org/2000/svg" width="1920" height="1200" viewBox="0 0 1920 1200">
  <rect width="1920" height="1200" fill="#E6F1F8"/><circle cx="1700" cy="170" r="330" fill="#DCEBF5"/>
  <path d="M0 900c330-190 640-150 960-40s640 90 960-70v410H0z" fill="#D6E8F4"/>
  <path d="M0 1040c380-120 700-70 1020 0s620 40 900-60v220H0z" fill="#CBE1F0"/></svg>`

const covers = {
  rocket: ['Rocket', 'blue'],
  store: ['BuildingStore', 'amber'],
  clipboard: ['ClipboardCheck', 'teal'],
  globe: ['World', 'violet'],
  school: ['School', 'rose'],
  coin: ['CoinYuan', 'green'],
  calendar: ['CalendarTime', 'coral'],
  people: ['Users', 'sky'],
  idea: ['Bulb', 'amber'],
  tools: ['Tool', 'teal'],
  gift: ['Gift', 'rose'],
  chart: ['ChartBar', 'violet'],
}

const banners = {
  template: ['Template', 'sky'],
  follow: ['Star', 'amber'],
  calendar: ['CalendarTime', 'teal'],
}

const pictures = {
  'kelbo.png': logo(26),
  'kelbo_icon.png': tinted('Sparkles', 'sky'),
  'template.png': tinted('Template', 'violet'),
  'templateHL.png': tinted('Template', 'sky'),
  'imgs/assistant.png': tinted('Sparkles', 'sky'),
  'imgs/blank.png': emptyList,
  'imgs/cloud2.jpg': sky,
  'imgs/folder.png': folderPicture,
  'imgs/defaultDE.png': folderPicture,
  'imgs/create_project_folder.png': folderPicture,
  'imgs/show_project.png': tinted('LayoutList', 'blue'),
  'imgs/edit_memo_info.png': tinted('Note', 'amber'),
  'imgs/tabbar/tabbar_calendar_month_sel.png': tinted('CalendarMonth', 'sky'),
  'imgs/default_proj5.png': tinted('ListDetails', 'teal'),
  'imgs/vote/vote1.png': tinted('ChartBar', 'sky'),
  'imgs/grid_file_image.png': tinted('Photo', 'sky'),
  'imgs/grid_file_cloud.png': tinted('File', 'blue'),
  'imgs/thumbnail_video.png': tinted('Video', 'violet'),
  'imgs/video.png': tinted('Video', 'violet'),
  'imgs/url.png': tinted('World', 'teal'),
  'imgs/company_notice.png': tinted('Volume', 'amber'),
  'imgs/project_warn.png': disc('ExclamationMark', '#DD524D'),
  'imgs/file_delete.png': disc('X', '#6E7580'),
  'imgs/play.png': svg(
    192,
    '<circle cx="48" cy="48" r="46" fill="#121A24" fill-opacity=".5"/><path d="M38 29.5a2.5 2.5 0 0 1 3.800-2.100l28 18.500a2.500 2.500 0 0 1 0 4.200l-28 18.500a2.500 2.500 0 0 1-3.800-2.100z" fill="#fff"/>',
  ),
  'imgs/user_account.png': person,
  'imgs/gray_head.png': person,
  'imgs/icon_share_wx_friend.png': tinted('MessageCircle', 'green'),
  'imgs/icon_copy_link.png': tinted('Link', 'blue'),
  'imgs/main_more.png': tinted('Dots', 'grey'),
  'imgs/friend/verify.png': bare('UserCheck', '#0C7CBB'),
  'imgs/friend/scan.png': bare('Scan', '#0C7CBB'),
  'imgs/friend/qrcode.png': bare('Qrcode', '#0C7CBB'),
  'imgs/friend/invite.png': bare('UserPlus', '#0C7CBB'),
  'apple-touch-icon.png': logo(0),
  'pc-iPhoneX.png': phone,
  'pc-bg.png': desk,
}

const save = (name, content) => {
  mkdirSync(dirname(join(folder, name)), { recursive: true })
  writeFileSync(join(folder, name), content)
}

save('logo.svg', logo(26, 96))
for (const [name, [drawing, tint]] of Object.entries(covers))
  save(`imgs/covers/${name}.svg`, await tinted(drawing, tint, 53))
save('imgs/covers/folder.svg', folderPicture)
for (const [name, [drawing, tint]] of Object.entries(banners))
  save(`imgs/banner/${name}.svg`, await banner(drawing, tint))

const browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] })
const page = await browser.newPage()
for (const [name, drawing] of Object.entries(pictures)) {
  await page.setContent(`<style>body{margin:0}svg{display:block}</style>${await drawing}`)
  const type = name.endsWith('.jpg') ? 'jpeg' : 'png'
  save(name, await page.locator('body > svg').screenshot({ type, omitBackground: type === 'png' }))
}
await browser.close()
