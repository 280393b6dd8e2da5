import { Hono, type Context } from 'hono'
import { cors } from 'hono/cors'
import { html } from 'hono/html'
import { firstItem } from '@/model/richText'
import { getClassCode } from '@/model/objects'
import { EventClass } from '@/model/eventClasses'
import { Refusal } from './answers'
import { limitBody } from './bodyLimit'
import type { Caller } from './features/chat/rooms'
import { eventFor, moreOf } from './features/events/access'
import { linksOf } from './features/events/links'
import { sessionOf, userOfSession } from './sessions'
import type { TeamServer } from './teamServer'
import { fillForm, formPage, type Posted } from './webForms'

const style = `body { margin: 0; padding: 16px; font: 15px/22px sans-serif } table { border-collapse: collapse }
  td, th { padding: 8px 12px; border: 1px solid #e8eaed; text-align: left }
  form { margin: 0 } .fields { max-width: 480px; margin-top: 24px }
  label, fieldset { display: block; margin: 0 0 16px; padding: 0; border: 0 }
  legend { padding: 0 } fieldset label { display: inline-flex; align-items: center; min-height: 40px; margin: 0 20px 0 0 }
  select, input:not([type=checkbox]) { box-sizing: border-box; width: 100%; height: 40px; margin-top: 4px; padding: 0 12px;
    border: 1px solid #c9ced6; border-radius: 8px; background: #fff; font: inherit }
  input[type=checkbox] { width: 20px; height: 20px; margin: 0 8px 0 0 }
  button { height: 40px; padding: 0 24px; border: 0; border-radius: 20px; background: #0b7fc4; color: #fff; font: inherit;
    white-space: nowrap }
  [value=edit], [value=ask], [value=leave] { padding: 0 12px; background: none; color: #0b7fc4 }
  .refused { color: #a8322c }`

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

interface Asked {
  object: { idCode?: string }
  /** the pass has one name for forms and another for events */
  token?: string
  guestName?: string
}

/**
 * Stands in for the service's web version: it shows what is in a form or an event. Opening a page changes nothing; a form
 * is filled in there.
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
      const writing = posted && (await fillForm(server, caller, asked, posted))
      // whoever loads the page again sends nothing twice
      if (posted && !writing) return context.redirect(new URL(context.req.url).search, 303)
      const isEvent = getClassCode(asked.object.idCode) === EventClass.Event
      const { title, body } = isEvent ? eventPage(caller, asked.object) : formPage(caller, asked.object, writing)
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
