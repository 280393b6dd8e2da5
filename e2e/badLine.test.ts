import { expect, test } from 'vitest'
import { front, openPhone, records, restoreNetwork, signIn, spoilNetwork, tap, type, type Phone } from './harness'

/**
 * Walked on demand, since so many lost answers take minutes: `SEED=7 ROUNDS=3 npm run roads e2e/badLine.test.ts`. Each
 * seed is another course of things.
 */
const { SEED, ROUNDS = '1' } = process.env
const accounts = ['13800000001', '13800000002', '13800000005', '13800000007']
const [LIST, TASKS, WORK] = ['.checks', '.tasks', '.work'] as const

/** Numbers from 0 to 1, the same ones for the same seed. */
function dice(seed: number) {
  let state = seed
  return () => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fff_ffff
    return state / 0x8000_0000
  }
}

async function open(account: string) {
  const phone = await openPhone()
  await signIn(phone, account)
  await tap(phone, '城南门店翻新')
  await front(phone).locator('.check-item').first().waitFor()
  await frame(phone, WORK).getByText('完成合计').waitFor()
  return phone
}
/** The content that holds such a part. */
const frame = (phone: Phone, part: string) => front(phone).locator('.content-frame', { has: phone.locator(part) })

/** As a person does whose words are offered to him again until they are saved. */
async function leaveEditor(phone: Phone) {
  const editor = phone.locator('.item-editor:visible')
  const question = phone.getByText('内容还没有保存').locator('visible=true')
  for (;;) {
    await phone.goBack()
    await expect.poll(async () => !(await editor.count()) || !!(await question.count())).toBe(true)
    if (!(await question.count())) return
    await tap(phone, '取消')
    await expect.poll(() => question.count()).toBe(0)
  }
}
async function add(phone: Phone, list: string, text: string) {
  await frame(phone, list).tap({ position: { x: 4, y: 70 } })
  await frame(phone, list).locator('.list-foot-add').tap()
  await type(phone, '请输入...', text)
  await leaveEditor(phone)
}
async function rewrite(phone: Phone, place: number, text: string) {
  await frame(phone, LIST).locator('.check-item-title').nth(place).tap()
  await type(phone, '请输入...', text)
  await leaveEditor(phone)
}
async function report(phone: Phone, amount: number) {
  const card = frame(phone, WORK)
  const leave = () => card.getByText('完成合计').tap()
  await leave()
  await card.getByText('添加报量').tap()
  await phone.locator('input:focus').fill(String(amount))
  const unsaved = card.locator('.report:not(:has(.report-who)) input')
  for (;;) {
    await leave()
    await expect.poll(() => unsaved.and(phone.locator(':disabled')).count()).toBe(0)
    if (!(await unsaved.count())) return
    await unsaved.focus({ timeout: 1000 }).catch(() => undefined)
  }
}

interface Line {
  title: string
  finished: number
}
const lines = () =>
  records().all<Line>(
    `SELECT listItems.title, finished FROM listItems JOIN contentLinks ON list = content
      WHERE contentLinks.title = '复业前' ORDER BY listItems.position, listItems.rowid`,
  )
const tasks = () =>
  records()
    .all<Line>(
      `SELECT events.title FROM listItems JOIN contentLinks ON list = content JOIN events ON listItems.event = events.idCode
      WHERE contentLinks.title = '施工安排' ORDER BY listItems.position, listItems.rowid`,
    )
    .map(({ title }) => title)
const reports = () => records().all<{ amount: number }>('SELECT amount FROM workloadReports ORDER BY amount')

test.runIf(SEED)(
  'four phones on a bad line work on one project, and in the end all of them show what the server has',
  { timeout: 240_000 },
  async () => {
    const [linesBefore, tasksBefore, reportsBefore] = [lines(), tasks(), reports()]
    const phones: Phone[] = []
    for (const account of accounts) phones.push(await open(account))
    const written = { lines: [] as string[], tasks: [] as string[], amounts: [] as number[] }
    await Promise.all(
      phones.map(async (phone, who) => {
        const roll = dice(Number(SEED) * 100 + who * 7919)
        await spoilNetwork(phone.context(), roll)
        for (let round = 0; round < Number(ROUNDS); round++) {
          const name = `${accounts[who]!.at(-1)}-${round + 1}`
          const amount = 1 + who + accounts.length * round
          written.lines.push(`检查 ${name}`)
          written.tasks.push(`任务 ${name}`)
          written.amounts.push(amount)
          const steps = [
            () => add(phone, LIST, `检查 ${name}`),
            () => add(phone, TASKS, `任务 ${name}`),
            () => report(phone, amount),
            () => rewrite(phone, 2, `深度保洁 ${name}`),
            () => frame(phone, LIST).locator('.check-item-state').first().tap(),
          ]
          while (steps.length) await steps.splice(Math.floor(roll() * steps.length), 1)[0]!()
        }
      }),
    )

    for (const phone of phones) await restoreNetwork(phone.context())
    const [kept, added] = [lines().slice(0, linesBefore.length), lines().slice(linesBefore.length)]
    expect(kept.map(({ title }) => title)).toEqual([
      ...linesBefore.slice(0, 2).map(({ title }) => title),
      expect.stringContaining('深度保洁 '),
    ])
    expect(added.map(({ title }) => title).sort()).toEqual(written.lines.sort())
    expect(tasks().sort()).toEqual([...tasksBefore, ...written.tasks].sort())
    expect(reports().map(({ amount }) => amount)).toEqual(
      [...reportsBefore.map(({ amount }) => amount), ...written.amounts].sort((one, other) => one - other),
    )

    const total = reports().reduce((sum, { amount }) => sum + amount, 0)
    const held = { lines: lines().map(({ title, finished }) => `${title} ${!!finished}`), tasks: tasks(), total }
    for (const phone of phones) {
      await front(phone).getByLabel('刷新').tap()
      await expect
        .poll(async () => ({
          lines: await frame(phone, LIST)
            .locator('.check-item-state')
            .evaluateAll(boxes => boxes.map(box => `${box.ariaLabel} ${box.ariaChecked}`)),
          // those far from the screen stand there as texts
          tasks: (await frame(phone, TASKS).locator('.task-title, .far-part').allTextContents()).flatMap(text =>
            text.trim().split('\n'),
          ),
          total: parseFloat(await frame(phone, WORK).locator('b').last().innerText()),
        }))
        .toEqual(held)
    }
  },
)
