/*
 * Logs a browser in by way of the app: the root route shows a QR code tied to a fresh session, and
 * the page asks `/who` once a second until that session has a user. The cookie carries the session
 * token between the requests, so the reload that follows a scan arrives with the same session and
 * gets the greeting instead of a code. `/out` ends the session and leads back to the root, where
 * the next code is made. The links, the polling and the redirect are written with `/web`, so the
 * routes have to be mounted there.
 */
import { Hono } from 'hono'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import { html, raw } from 'hono/html'
import { toString } from 'qrcode'
import { appAddress } from './appAddress'
import { endSession, newSession, sessionOf, userOfSession } from './sessions'
import type { TeamServer } from './teamServer'

const COOKIE = 'web'

/**
 * `content` has to come from `html`, whose result is marked as escaped already; a plain string put
 * in its place would show its tags as text.
 */
const page = (content: ReturnType<typeof html>) =>
  html`<!doctype html>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <title>Vantrel 网页版</title>
    <body style="font: 16px/24px sans-serif; text-align: center; margin: 64px 16px">
      ${content}
    </body>`

/** Stands in for the service's web version, which isn't ours: a page to scan with the app, and nothing behind it. */
export function webVersion(server: TeamServer) {
  const routes = new Hono()
  // A missing cookie becomes an empty token, so a first visit takes the same path as an unknown
  // session. The result is also empty for a session that nobody has claimed yet, which is the
  // state between showing the code and scanning it; callers therefore read it with `?.`.
  const userOf = (token = '') => {
    const session = sessionOf(server, token)
    return session && userOfSession(server, session)
  }

  routes.get('/', async context => {
    const user = userOf(getCookie(context, COOKIE))
    if (user?.idCode)
      return context.html(
        page(
          html`<p>已登录：${user.name}</p>
            <a href="/web/out">退出</a>`,
        ),
      )
    // Reached on each load without a logged-in user, even if the browser still sends a cookie: the
    // new token replaces the old one there, and the code drawn below belongs to the new token.
    const { token } = newSession(server, 'web')
    // `httpOnly` keeps the token from the page's script, which doesn't need it: the browser adds
    // the cookie to the `/web/who` request by itself. With no age given, the cookie lasts as long
    // as the browser session.
    setCookie(context, COOKIE, token, { httpOnly: true, sameSite: 'Strict' })
    // What is drawn is the app's address with a scan code in `l`, made by `server.codes` from the
    // token the cookie has just received. That shared token is what lets a scan on the phone log
    // in this browser.
    const code = await toString(`${appAddress(context.req.url)}?l=${server.codes.toScan(token)}`, {
      type: 'svg',
      width: 260,
    })
    // An empty answer is falsy and leaves the page as it is, while a name makes it reload. `raw`
    // is needed where this is put in, since `html` would escape the quotes, `=>` and `&&` and
    // break the script; the SVG needs it for its tags.
    const watch = `setInterval(async () => (await (await fetch('/web/who')).text()) && location.reload(), 1000)`
    return context.html(
      page(
        html`${raw(code)}
          <p>请用 Vantrel 扫码登录</p>
          <script>
            ${raw(watch)}
          </script>`,
      ),
    )
  })
  // Answers 200 with an empty text while nobody is logged in, because the polling script looks
  // only at the text and not at the status.
  routes.get('/who', context => context.text(userOf(getCookie(context, COOKIE))?.name ?? ''))
  routes.get('/out', context => {
    // Both halves are needed: without this call only the browser would forget the token, and
    // without the next one it would go on sending the token of an ended session.
    endSession(server, getCookie(context, COOKIE) ?? '')
    deleteCookie(context, COOKIE)
    return context.redirect('/web')
  })
  return routes
}
