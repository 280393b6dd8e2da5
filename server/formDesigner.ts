import { Hono } from 'hono'
import { html } from 'hono/html'
import type { FormValues } from '../src/model/forms'
import { fieldsContentOf } from './features/contents/forms'
import { sessionOf, userOfSession } from './sessions'
import type { TeamServer } from './teamServer'

const style = `body { margin: 0; padding: 16px; font: 15px/22px sans-serif } table { border-collapse: collapse }
  td, th { padding: 8px 12px; border: 1px solid #e8eaed; text-align: left }`

const textOf = (value: unknown) => (Array.isArray(value) ? value.join(', ') : String(value ?? ''))

/** Stands in for the web page on which the service's forms are drawn: it shows what is in one, and changes nothing. */
export function formDesigner(server: TeamServer) {
  const routes = new Hono()
  routes.get('/*', context => {
    try {
      const { object, token } = JSON.parse(context.req.query('body') ?? '') as { object: object; token: string }
      const session = sessionOf(server, String(token))
      const user = session && userOfSession(server, session)
      if (!user?.idCode) return context.text('登录已失效', 403)
      const { defineGroup, fieldsInfo = {} } = fieldsContentOf({ server, user }, object)
      const fields = defineGroup?.defineFields ?? []
      const rows: FormValues[] = defineGroup?.isList ? (fieldsInfo.rows ?? []) : [fieldsInfo.form ?? {}]
      return context.html(
        html`<!doctype html>
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width" />
          <title>${defineGroup?.title}</title>
          <style>
            ${style}
          </style>
          <h3>${defineGroup?.title}</h3>
          <table>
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
      )
    } catch {
      return context.text('表单不存在或没有权限查看', 404)
    }
  })
  return routes
}
