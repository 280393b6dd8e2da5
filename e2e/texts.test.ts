import { expect, test } from 'vitest'
import { personId } from '../server/demo/people'
import { Visibility } from '../src/model/eventClasses'
import { writeRich } from '../src/model/richText'
import {
  cutNetwork,
  expectPage,
  frame,
  front,
  hear,
  holdBack,
  openEvent,
  openPhone,
  records,
  restoreNetwork,
  see,
  signIn,
  tap,
  type,
  type Phone,
} from './harness'

const open = (account: string, project = '秋季新品发布会') => openEvent(account, project)
const field = (phone: Phone) => front(phone).locator('.ql-editor')
const use = (phone: Phone, tool: string) => front(phone).getByLabel(tool, { exact: true }).tap()

test('a member adds a text, formats it, and finds it there later', async () => {
  const phone = await open('13800000001')
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('成果').tap()
  await field(phone).tap()
  await use(phone, '三级标题')
  await phone.keyboard.type('签到')
  await phone.keyboard.press('Enter')
  await phone.keyboard.type('大厅')
  await use(phone, '加粗')
  await phone.keyboard.type('左侧')
  await use(phone, '加粗')
  await phone.keyboard.press('Enter')
  await use(phone, '编号列表')
  await phone.keyboard.type('if a<b  go')

  await phone.goBack()
  await see(phone, '内容有修改，是否保存？')
  await tap(phone, '保存')
  await expectPage(phone, 'FrmEventDetail')
  const drawn = (on: Phone) => frame(on, '签到').locator('.qn-html').innerHTML()
  const expected = '<h3>签到</h3><p>大厅<strong>左侧</strong></p><ol><li>if a&lt;b  go</li></ol>'
  await expect.poll(() => drawn(phone)).toBe(expected)

  const colleague = await open('13800000002')
  expect(await drawn(colleague)).toBe(expected)
  await frame(colleague, '大厅左侧').tap()
  await use(colleague, '编辑')
  await expect.poll(() => field(colleague).locator('strong').innerText()).toBe('左侧')

  // nothing is lost when somebody locks the text meanwhile
  await field(colleague).press('End')
  await colleague.keyboard.type('！')
  records().run('UPDATE contentLinks SET locked = 1 WHERE data LIKE ?', '%大厅%')
  await tap(colleague, '保存')
  await hear(colleague, '内容已锁定，不能修改')
  await see(colleague, '！')
  await colleague.goBack()
  await tap(colleague, '放弃')
  await expectPage(colleague, 'FrmEventDetail')
  expect(await drawn(colleague)).toBe(expected)
})

test('the text of an event is edited with its title, and a plain one stays what it says', async () => {
  const phone = await open('13800000001', '客户服务手册 2.0')
  const write = (text: string) =>
    records().run(`UPDATE events SET more = json_set(more, '$.text', ?) WHERE title = '客户服务手册 2.0'`, text)
  write('a<b> 与\n第二行')
  await use(phone, '刷新')
  await tap(phone, 'a<b> 与 第二行')
  await type(phone, '标题', '客户服务手册 3.0')
  await expect.poll(() => field(phone).locator('p').allInnerTexts()).toEqual(['a<b> 与', '第二行'])
  await field(phone).press('Control+A')
  await use(phone, '居中')
  // a colleague goes on with it meanwhile
  write('a<b> 与\n第二行\n第三行')
  // whoever goes back while it is being saved isn't asked about it
  const letGo = await holdBack(phone, /event\.saveContent/)
  await tap(phone, '保存')
  await hear(phone, '保存中...')
  await phone.goBack()
  letGo()
  await expectPage(phone, 'FrmEventDetail')
  expect(await phone.getByText('内容有修改，是否保存？').count()).toBe(0)
  await see(phone, '客户服务手册 3.0')
  const lines = front(phone).locator('.event-text p')
  await expect.poll(() => lines.allInnerTexts()).toEqual(['a<b> 与', '第二行', '第三行'])
  expect(await lines.first().evaluate(drawn => getComputedStyle(drawn).textAlign)).toBe('center')
})

test('what somebody was writing when his other phone signed him out waits for him, and goes with what others wrote', async () => {
  const write = (text: string) =>
    records().run(`UPDATE events SET more = json_set(more, '$.text', ?) WHERE title = '2027 年度预算'`, text)
  write('保修一年')
  const desk = await open('13800000001', '2027 年度预算')
  const edit = async () => {
    await use(desk, '菜单')
    await tap(desk, '编辑内容')
    await expect.poll(() => field(desk).innerText()).toContain('保修一年')
  }
  await edit()
  await use(desk, '全屏编辑')
  await expectPage(desk, 'DlgRichEditor')
  await field(desk).press('Control+End')
  await desk.keyboard.type('，上门服务')
  await open('13800000001')
  await expectPage(desk, 'FrmLogin')
  write('客户须知\n保修一年')

  await signIn(desk, '13800000001')
  await tap(desk, '2027 年度预算')
  await expectPage(desk, 'FrmEventDetail')
  await edit()
  await hear(desk, '已恢复未保存的内容')
  expect(await field(desk).innerText()).toBe('保修一年，上门服务')
  await tap(desk, '保存')
  const lines = front(desk).locator('.event-text p')
  await expect.poll(() => lines.allInnerTexts()).toEqual(['客户须知', '保修一年，上门服务'])
  await edit()
  expect(await field(desk).innerText()).toContain('客户须知')
})

test('so do a comment, a line of a list and what describes a task', async () => {
  const desk = await open('13800000001')
  const head = front(desk).locator('.event-head')
  const checks = frame(desk, '前一天检查')
  const places = [
    {
      async begin() {
        await head.tap({ position: { x: 300, y: 20 } })
        await head.getByLabel('添加评论').tap()
        await expectPage(desk, 'DlgContentEditor')
      },
      written: desk.getByPlaceholder('请输入').locator('visible=true'),
      async end() {
        await desk.goBack()
        await tap(desk, '确定')
      },
    },
    {
      async begin() {
        await tap(desk, '前一天检查')
        await checks.locator('.list-foot-add').tap()
      },
      written: desk.getByPlaceholder('请输入...').locator('visible=true'),
      end: () => desk.goBack(),
    },
    {
      async begin() {
        await tap(desk, '确定场地并签署租赁合同')
        await use(desk, '更多操作')
        await tap(desk, '编辑说明')
      },
      written: field(desk),
      end: () => tap(desk, '保存'),
    },
  ]
  for (const { begin, written, end } of places) {
    await begin()
    await written.fill('先问消防')
    await signIn(await openPhone(), '13800000001')
    await expectPage(desk, 'FrmLogin')
    await signIn(desk, '13800000001')
    await tap(desk, '秋季新品发布会')
    await expectPage(desk, 'FrmEventDetail')
    await begin()
    await hear(desk, '已恢复未保存的内容')
    const words = () => written.evaluate(place => (place as HTMLInputElement).value ?? place.textContent)
    await expect.poll(words).toBe('先问消防')
    await end()
    await written.waitFor({ state: 'hidden' })
  }
  await checks.getByText('先问消防').waitFor()
})

test('an event is edited over its page, and a long text on one of its own, which keeps what the server refuses', async () => {
  const phone = await open('13800000001', '2027 年度预算')
  const edit = async () => {
    await use(phone, '菜单')
    await tap(phone, '编辑内容')
    await field(phone).waitFor()
  }
  await edit()
  await type(phone, '标题', '年度预算')
  await phone.goBack()
  await see(phone, '内容有修改，是否保存？')
  await tap(phone, '保存')
  await expect.poll(() => front(phone).locator('.event-title').innerText()).toBe('年度预算')

  await edit()
  await use(phone, '全屏编辑')
  await expectPage(phone, 'DlgRichEditor')
  await field(phone).fill('先报各部门。')
  await cutNetwork(phone.context())
  await tap(phone, '保存')
  await hear(phone, '请稍后再试')
  await restoreNetwork(phone.context())
  await tap(phone, '保存')
  await hear(phone, '保存成功')
  await phone.goBack()
  await expectPage(phone, 'FrmEventDetail')
  await phone.keyboard.press('Escape')
  await expect.poll(() => front(phone).locator('.event-text').innerText()).toBe('先报各部门。')
})

test('a task is described from its list', async () => {
  const phone = await open('13800000001')
  await tap(phone, '确定场地并签署租赁合同')
  await use(phone, '更多操作')
  await tap(phone, '编辑说明')
  await field(phone).fill('合同一式两份。')
  await use(phone, '添加链接')
  await tap(phone, '确认')
  await hear(phone, '网页地址不能为空')
  await type(phone, '请输入网页地址', 'vantrel.example/help')
  await phone.getByLabel('网页标题').fill('范本')
  await phone.getByLabel('网页标题').press('Enter')
  await field(phone).getByText('范本').waitFor()
  let lost = 0
  const saves = /event\.saveContent/
  await phone.route(saves, route => {
    lost++
    return route.abort()
  })
  await tap(phone, '保存')
  await expect.poll(() => lost).toBe(4)
  await phone.unroute(saves)
  // it is offered again as it stands
  await field(phone).getByText('范本').waitFor()
  await tap(phone, '保存')
  await field(phone).waitFor({ state: 'detached' })
  await tap(phone, '确定场地并签署租赁合同')
  await tap(phone, '详情')
  await see(phone, '合同一式两份。范本')
  const link = front(phone).locator('.event-text a')
  expect(await link.getAttribute('href')).toBe('http://vantrel.example/help')
})

test('a foreign text stays in its place, whatever its styles say', async () => {
  const content = '<p style="position: fixed; z-index: 9999; inset: 0; background: #fff">请重新登录</p>'
  records().run(
    `UPDATE events SET more = json_set(more, '$.text', ?) WHERE title = '城南门店翻新'`,
    writeRich({ delta: null, content, text: '请重新登录' }),
  )
  const phone = await open('13800000001', '城南门店翻新')
  await front(phone).locator('.event-text p').waitFor({ state: 'attached' })
  await use(phone, '返回')
  await expectPage(phone, 'FrmHome')
})

test('members comment on an event and its contents, answer, and delete', async () => {
  const phone = await open('13800000001')
  await front(phone)
    .locator('.event-head')
    .tap({ position: { x: 300, y: 20 } })
  await front(phone).locator('.event-head').getByLabel('添加评论').tap()
  await tap(phone, '发布')
  await expectPage(phone, 'DlgContentEditor')
  await type(phone, '请输入', '场地定了吗')
  await tap(phone, '发布')
  await see(phone, '评论(4)')

  const colleague = await open('13800000002')
  await tap(colleague, '评论(4)')
  // the first tap chooses it, the next one opens its menu
  await front(colleague).getByText('场地定了吗').tap()
  await front(colleague).getByText('场地定了吗').tap()
  await tap(colleague, '回复')
  await see(colleague, '周敏：场地定了吗')
  await type(colleague, '请输入', '定了')
  await tap(colleague, '公开评论')
  await tap(colleague, '发布')
  await see(colleague, '李晓明 回复 周敏：定了')

  // that answer is for its author alone
  await use(phone, '刷新')
  await see(phone, '评论(4)')
  await front(phone).getByText('场地定了吗').tap()
  await tap(phone, '删除')
  await tap(phone, '确定')
  await see(phone, '评论(3)')

  await frame(phone, '现场彩排').tap()
  await frame(phone, '现场彩排').getByLabel('添加评论').tap()
  await type(phone, '请输入', '提前半小时到')
  await tap(phone, '发布')
  await frame(phone, '现场彩排').getByText('提前半小时到').waitFor()

  // what answers a comment for some is for them alone
  records().run(
    "UPDATE comments SET isPrivate = ?, whiteList = json_array(?) WHERE data LIKE '%提前半小时到%'",
    Visibility.WhiteList,
    personId('李晓明'),
  )
  await use(colleague, '刷新')
  await frame(colleague, '现场彩排').tap()
  await tap(colleague, '评论(1)')
  await front(colleague).getByText('提前半小时到').tap()
  await front(colleague).getByText('提前半小时到').tap()
  await tap(colleague, '回复')
  await type(colleague, '请输入', '我带钥匙')
  await tap(colleague, '发布')
  await see(colleague, '李晓明 回复 周敏：我带钥匙')
  const visibleTo = (text: string) =>
    records().get<{ isPrivate: number }>('SELECT isPrivate FROM comments WHERE data LIKE ?', `%${text}%`)?.isPrivate
  expect(visibleTo('我带钥匙')).toBe(Visibility.WhiteList)

  // her own phone still shows hers as one for all, and new words don't make it that
  await frame(phone, '现场彩排').getByText('提前半小时到').tap()
  await tap(phone, '修改')
  await type(phone, '请输入', '提前一小时到')
  await tap(phone, '发布')
  await frame(phone, '现场彩排').getByText('提前一小时到').waitFor()
  expect(visibleTo('提前一小时到')).toBe(Visibility.WhiteList)
})

test('what is wrong with the app is told from the settings, and a given up note leaves nothing', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  for (const entry of ['我的', '设置', '问题反馈']) await tap(phone, entry)
  await expectPage(phone, 'DlgFeedback')
  await phone.goBack()
  await expectPage(phone, 'DlgSystemSettings')
  const notes = () => records().all<{ title: string }>('SELECT title FROM feedbacks')
  await expect.poll(notes).toEqual([])

  await tap(phone, '问题反馈')
  await type(phone, '请输入反馈内容', ' 日历打不开\n从昨天开始')
  await tap(phone, '提交')
  await hear(phone, '反馈成功')
  expect(notes()).toEqual([{ title: '日历打不开' }])
})

test('an event’s results stand in a list of their own; the one offered to begin with goes when it stays empty', async () => {
  const project = '仓库盘点与条码更换'
  const phone = await open('13800000001', project)
  const list = async () => {
    await front(phone).getByLabel('菜单').tap()
    await tap(phone, '查看')
    await tap(phone, '成果列表')
    await see(phone, '添加内容')
  }
  const kept = () =>
    records().all(
      "SELECT 1 FROM contentLinks WHERE title = '成果' AND event = (SELECT idCode FROM events WHERE title = ?)",
      project,
    ).length
  await list()
  expect(kept()).toBe(1)
  await tap(phone, '返回')
  await expect.poll(kept).toBe(0)

  await list()
  await tap(phone, '添加内容')
  await expectPage(phone, 'DlgEventCardEditor')
  await field(phone).fill('账面差 12 件，都在 B 区。')
  await tap(phone, '保存')
  await tap(phone, '返回')
  await frame(phone, '账面差 12 件').waitFor()
  expect(kept()).toBe(1)
})

test('a pasted picture becomes an attachment, and the words with it stay', async () => {
  const phone = await open('13800000001')
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('成果').tap()
  await field(phone).tap()
  const paste = (html: string, withFile: boolean) =>
    field(phone).evaluate(
      (editor, [html, withFile]) => {
        const clipboardData = new DataTransfer()
        if (html) clipboardData.setData('text/html', html)
        const dot = atob('R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==')
        const bytes = Uint8Array.from(dot, sign => sign.charCodeAt(0))
        if (withFile) clipboardData.items.add(new File([bytes], '灯位.gif', { type: 'image/gif' }))
        editor.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
      },
      [html, withFile] as const,
    )
  await paste('', true)
  await front(phone).getByLabel('附件').getByText('1').waitFor()
  const dot = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='
  await paste(`<p>舞台<img src="${dot}"></p><table><tr><td>射灯</td><td>12</td></tr></table>`, false)
  await front(phone).getByLabel('附件').getByText('2').waitFor()
  expect(await field(phone).locator('img').count()).toBe(0)
  expect((await field(phone).innerText()).split('\n').filter(Boolean)).toEqual(['舞台', '射灯 | 12'])
})
