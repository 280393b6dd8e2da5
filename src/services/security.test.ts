// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { drawMarkdown } from '@/components/base/markdown'
import { $securityUtils } from './security'

// Results are compared letter by letter. "1 < 2" has a blank after the sign, so it doesn't count
// as a tag and "&" stays unescaped. The line break in "java\nscript:" is dropped before the scheme
// is tested. `list-style-image` is a permitted name, but its url( removes it, and the emptied
// attribute goes too.
test.each([
  ['<b onclick="x()">粗</b><script>x()</script>', '<b>粗</b>'],
  ['<b>粗</b><style>body { display: none }</style>', '<b>粗</b>'],
  ['<form action="https://a.example">密码 <input type="password"></form>', '密码 '],
  // a tap on the picture would lead the whole app away
  ['<img src="a.png" usemap="#m"><map name="m"><area href="https://a.example"></map>', '<img src="a.png">'],
  // above everything, whatever frame the text stands in
  [
    '<div popover="manual" class="van-popup ql-x">密码</div><button popovertarget="p">开</button>',
    '<div class="ql-x">密码</div>开',
  ],
  ['<p style="position: fixed; inset: 0; color: red">盖</p>', '<p style="color: red;">盖</p>'],
  ['<ul style="list-style-image: url(https://a.example)"><li>点</li></ul>', '<ul><li>点</li></ul>'],
  ['<button class="copy-btn" data-code="rm">复制</button>', '复制'],
  ['java\nscript:alert(1)', ''],
  ['https://a.example/?a=1&b=2', 'https://a.example/?a=1&b=2'],
  ['下午 3 点: 评审 A & B, 1 < 2', '下午 3 点: 评审 A & B, 1 < 2'],
  [undefined, ''],
])('sanitize(%j) is %j', (text, clean) => {
  expect($securityUtils.sanitize(text)).toBe(clean)
})

/**
 * Styles in these samples are written as the browser prints them, with a blank after the colon and
 * a semicolon at the end, since plainStyle returns cssText.
 */
const editor =
  '<h2>标题</h2><p class="ql-indent-1" style="text-align: center; padding-left: 3em;"><strong>粗</strong><em>斜</em><u>下</u>' +
  '<s>删</s></p><ol><li>一<ul><li>二</li></ul></li></ol><p><br></p><blockquote>引</blockquote><pre>代码</pre>'
const pasted =
  '<p><span style="color: rgb(230, 0, 0); background-color: yellow;">红</span><sup>2</sup><a href="https://a.example">链接</a>' +
  '<span class="ql-size-large ql-font-serif">大</span><img src="https://a.example/b.png" alt="图"></p>'
/**
 * The id and the link to it have to survive together. A picture may hold its data in `src`, while
 * a text that itself starts with "data:" comes back empty.
 */
const web =
  '<p id="top"><font size="4" color="#06c">蓝</font></p><table style="width: 100%; border-collapse: collapse;"><tbody><tr>' +
  '<td colspan="2" style="border: 1px solid red;">格</td></tr></tbody></table><ol start="3"><li value="5">五</li></ol>' +
  '<img src="data:image/png;base64,iVBORw0KGgo=" width="60" height="40" style="float: left;"><a href="#top">回到上面</a>'
const demo = '<p>适合<b>两百人以内</b></p><ul><li>提前六周</li></ul>'

test('tags inside tags without end hold nobody up', () => {
  // 350,000 characters are above LONG. The stray </i> can't go below zero, so it offsets no <b>,
  // and the 1001st <b> passes MOST_DEEP: the tags are then just cut out.
  expect($securityUtils.sanitize(`${'<b></i>'.repeat(50_000)}字`)).toBe('字')
  // At 95,000 characters this is counted too, but each <b> is closed and <p> and <br> don't count,
  // so the depth stays at 1.
  const long = '<p><b>字</b><br></p>'.repeat(5000)
  expect($securityUtils.sanitize(long)).toBe(long)
})

test.each(Object.entries({ editor, pasted, web, demo }))('a text of the %s looks as it was written', (_, html) => {
  expect($securityUtils.sanitize(html)).toBe(html)
})

test('an assistant’s text keeps its tables and its panels of code', async () => {
  const drawn = await drawMarkdown('|a|b|\n|:-:|-|\n|1|2|\n\n```js\nclass A { b() {} }\n```\n一<br>二', {
    html: true,
    cursor: true,
  })
  const [clean, wanted] = [$securityUtils.sanitizeDrawn(drawn), drawn].map(html => {
    const body = document.createElement('div')
    body.innerHTML = html
    // Makes the browser print each style anew on both sides, or mere spacing would tell the
    // cleaned text from the drawn one.
    for (const cell of body.querySelectorAll<HTMLElement>('[style]')) cell.style.cssText += ''
    return body.innerHTML
  })
  expect(clean).toBe(wanted)
  // Equality alone would also hold if no panel had been drawn.
  expect(clean).toContain('copy-btn')
})

test('a search word loses what could end a text of a query', () => {
  expect($securityUtils.sanitizeSQL(`a'b"c;d\\e 预算`)).toBe('abcde 预算')
  expect($securityUtils.sanitizeSQL(null)).toBe('')
})
