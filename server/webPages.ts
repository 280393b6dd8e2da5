import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { cors } from 'hono/cors'
import { html, raw } from 'hono/html'
import { setFieldsInfo, type FieldDefine, type FormValues } from '@/model/forms'
import { firstItem } from '@/model/richText'
import { getClassCode } from '@/model/objects'
import { EventClass } from '@/model/eventClasses'
import { Refusal } from './answers'
import { limitBody } from './bodyLimit'
import { fieldsContentOf, mayFill } from './features/contents/forms'
import type { Caller } from './features/chat/rooms'
import { eventFor, moreOf } from './features/events/access'
import { linksOf } from './features/events/links'
import { run } from './protocol'
import { sessionOf, userOfSession } from './sessions'
import type { TeamServer } from './teamServer'

const style = `body { margin: 0; padding: 16px; font: 15px/22px sans-serif } table { border-collapse: collapse }
  td, th { padding: 8px 12px; border: 1px solid #e8eaed; text-align: left }
  form { max-width: 480px; margin-top: 24px } label, fieldset { display: block; margin: 0 0 16px; padding: 0; border: 0 }
  legend { padding: 0 } fieldset label { display: inline-flex; align-items: center; min-height: 40px; margin: 0 20px 0 0 }
  select, input:not([type=checkbox]) { box-sizing: border-box; width: 100%; height: 40px; margin-top: 4px; padding: 0 12px;
    border: 1px solid #c9ced6; border-radius: 8px; background: #fff; font: inherit }
  input[type=checkbox] { width: 20px; height: 20px; margin: 0 8px 0 0 }
  button { height: 40px; padding: 0 24px; border: 0; border-radius: 20px; background: #0b7fc4; color: #fff; font: inherit }
  .refused { color: #a8322c }`

/** The page that answers takes this one's place, or each row would take the user one more step back. */
const sending = `document.querySelector('form').onsubmit = async event => {
  event.preventDefault()
  try {
    const answer = await fetch('', { method: 'POST', body: new URLSearchParams(new FormData(event.target)) })
    const page = await answer.text()
    document.open()
    document.write(page)
    document.close()
  } catch {
    alert('请稍后再试')
  }
}`

const textOf = (value: unknown) => (Array.isArray(value) ? value.join(', ') : String(value ?? ''))

/** What the web version shows of an event, in short: its words and what it holds. */
function eventPage(caller: Caller, object: { idCode?: string }) {
  const { row, role } = eventFor(caller, object)
  const { text = '' } = moreOf(row)
  return {
    title: row.title,
    body: html`<p>${text.startsWith('[') ? firstItem(text)?.text : text}</p>
      <ul>
        ${linksOf(caller, row, role).map(({ title }) => html`<li>${title}</li>`)}
      </ul>`,
  }
}

const choicesOf = ({ option }: FieldDefine) => option?.inputOptions ?? []

function fieldInput(field: FieldDefine, value: unknown) {
  const { name, key, type } = field
  const choices = choicesOf(field).map(({ label, value: own }) => ({ label, own, isOn: [value].flat().includes(own) }))
  if (type === 'checkbox')
    return html`<fieldset>
      <legend>${name}</legend>
      ${choices.map(
        ({ label, own, isOn }) =>
          html`<label><input name="${key}" type="checkbox" value="${own}" ${isOn ? 'checked' : ''} />${label}</label>`,
      )}
    </fieldset>`
  if (type === 'select')
    return html`<label
      >${name}<select name="${key}">
        <option></option>
        ${choices.map(({ label, own, isOn }) => html`<option value="${own}" ${isOn ? 'selected' : ''}>${label}</option>`)}
      </select></label
    >`
  const [kind, mode] = [type === 'date' ? 'date' : 'text', type === 'number' ? 'decimal' : 'text']
  return html`<label>${name}<input name="${key}" type="${kind}" inputmode="${mode}" value="${textOf(value)}" /></label>`
}

/** A choice goes by the value that the form gives it. */
function filledIn(field: FieldDefine, posted: unknown) {
  const texts = [posted ?? []].flat()
  const chosen = choicesOf(field).flatMap(({ value }) => (texts.includes(String(value)) ? value : []))
  if (field.type === 'checkbox') return chosen
  return field.type === 'select' ? (chosen[0] ?? '') : String(texts[0] ?? '').trim()
}

/** Tells a row that is sent twice from two that say the same. */
const ID = ' id'

interface Tried {
  row: FormValues
  refused: string
}

function formPage(caller: Caller, object: object, tried?: Tried) {
  const { defineGroup, fieldsInfo = {} } = fieldsContentOf(caller, object)
  const fields = defineGroup?.defineFields ?? []
  const rows: FormValues[] = defineGroup?.isList ? (fieldsInfo.rows ?? []) : [fieldsInfo.form ?? {}]
  const isOpen = defineGroup?.isList && mayFill(caller, object)
  return {
    title: defineGroup?.title,
    body: html`<table>
        <tr>
          ${fields.map(({ name }) => html`<th>${name}</th>`)}
        </tr>
        ${rows.map(
          row =>
            html`<tr>
              ${fields.map(({ key }) => html`<td>${textOf(row[key])}</td>`)}
            </tr>`,
        )}
      </table>
      ${tried ? html`<p class="refused" role="alert">${tried.refused}</p>` : ''}
      ${
        isOpen
          ? html`<form method="post">
                <input type="hidden" name="${ID}" value="${randomUUID()}" />
                ${fields.map(field => fieldInput(field, tried?.row[field.key]))}
                <button>添加</button>
              </form>
              <script>
                ${raw(sending)}
              </script>`
          : ''
      }`,
  }
}

/** What was typed becomes the last row, if the form takes it. */
async function addRow(server: TeamServer, caller: Caller, { object, token = '' }: Asked, posted: Posted) {
  const { defineGroup, fieldsInfo } = fieldsContentOf(caller, object)
  const fields = defineGroup?.defineFields ?? []
  const row: FormValues = Object.fromEntries(fields.map(field => [field.key, filledIn(field, posted[field.key])]))
  try {
    if (!defineGroup?.isList || !Object.values(row).flat().some(Boolean)) throw new Refusal('请先填写内容')
    const rows = [...(fieldsInfo?.rows ?? []), row]
    const vars = { object, fieldsInfo: { form: fieldsInfo?.form, rows } }
    await run(server, setFieldsInfo, { token, id: String(posted[ID] ?? randomUUID()) }, { vars })
  } catch (error) {
    if (error instanceof Refusal) return { row, refused: error.message }
    throw error
  }
}

interface Asked {
  object: { idCode?: string }
  /** the pass has one name for forms and another for events */
  token?: string
  guestName?: string
}

type Posted = Record<string, unknown>

/**
 * Stands in for the service's web version: it shows what is in a form or an event. Opening a page changes nothing; a form
 * that is filled in many times takes another row.
 */
export function webPages(server: TeamServer) {
  const routes = new Hono()
  async function answer(context: Context, posted?: Posted) {
    try {
      const asked = JSON.parse(context.req.query('body') ?? '') as Asked
      const session = sessionOf(server, String(asked.token ?? asked.guestName))
      const user = session && userOfSession(server, session)
      if (!user?.idCode) return context.text('登录已失效', 403)
      const caller = { server, db: server.db, user }
      const tried = posted && (await addRow(server, caller, asked, posted))
      // whoever loads the page again sends nothing twice
      if (posted && !tried) return context.redirect(new URL(context.req.url).search, 303)
      const isEvent = getClassCode(asked.object.idCode) === EventClass.Event
      const { title, body } = isEvent ? eventPage(caller, asked.object) : formPage(caller, asked.object, tried)
      return await context.html(
        html`<!doctype html>
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width" />
          <title>${title}</title>
          <style>
            ${style}
          </style>
          <h3>${title}</h3>
          ${body}`,
      )
    } catch (error) {
      if (posted && !(error instanceof Refusal)) throw error
      return context.text('内容不存在或没有权限查看', 404)
    }
  }
  // in the app's frame the page has no origin; who may see it says the pass in its address
  routes.use('/*', cors())
  routes.get('/*', context => answer(context))
  routes.post('/*', limitBody(server), async context => answer(context, await context.req.parseBody({ all: true })))
  return routes
}
