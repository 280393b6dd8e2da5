import { Hono } from 'hono'
import { html } from 'hono/html'
import type { FormValues } from '@/model/forms'
import { firstItem } from '@/model/richText'
import { getClassCode } from '@/model/objects'
import { EventClass } from '@/model/eventClasses'
import { fieldsContentOf } from './features/contents/forms'
import type { Caller } from './features/chat/rooms'
import { eventFor, moreOf } from './features/events/access'
import { linksOf } from './features/events/links'
import { sessionOf, userOfSession } from './sessions'
import type { TeamServer } from './teamServer'

const style = `body { margin: 0; padding: 16px; font: 15px/22px sans-serif } table { border-collapse: collapse }
  td, th { padding: 8px 12px; border: 1px solid #e8eaed; text-align: left }`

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

function formPage(caller: Caller, object: object) {
  const { defineGroup, fieldsInfo = {} } = fieldsContentOf(caller, object)
  const fields = defineGroup?.defineFields ?? []
  const rows: FormValues[] = defineGroup?.isList ? (fieldsInfo.rows ?? []) : [fieldsInfo.form ?? {}]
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
    </table>`,
  }
}

interface Asked {
  object: { idCode?: string }
  /** the pass has one name for forms and another for events */
  token?: string
  guestName?: string
}

/** Stands in for the service's web version: it shows what is in a form or an event, and changes nothing. */
export function webPages(server: TeamServer) {
  const routes = new Hono()
  routes.get('/*', context => {
    try {
      const { object, token, guestName } = JSON.parse(context.req.query('body') ?? '') as Asked
      const session = sessionOf(server, String(token ?? guestName))
      const user = session && userOfSession(server, session)
      if (!user?.idCode) return context.text('登录已失效', 403)
      const pageOf = getClassCode(object.idCode) === EventClass.Event ? eventPage : formPage
      const { title, body } = pageOf({ server, db: server.db, user }, object)
      return context.html(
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
    } catch {
      return context.text('内容不存在或没有权限查看', 404)
    }
  })
  return routes
}
