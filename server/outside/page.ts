import { randomBytes } from 'node:crypto'
import { accent } from '@contract/rules/accent'
import type { Context } from 'hono'
import { html, raw } from 'hono/html'

/** Markup whose inserted texts are escaped. */
export type Html = ReturnType<typeof html>

const look = `
:root{--ink:#1d2129;--ink-2:#4e5969;--ink-3:#86909c;--line:#eceef1;--ground:#f5f6f8;--accent:${accent}}
*{box-sizing:border-box}
body{margin:0;background:var(--ground);color:var(--ink);font:14px/1.6 system-ui,-apple-system,"PingFang SC","Microsoft YaHei",sans-serif}
h1{font-size:22px;margin:0}h2{font-size:16px;margin:0}p{margin:0}
a{color:inherit;text-decoration:none}
button,input,select{font:inherit;color:inherit}
button{min-height:44px;padding:0 20px;border:0;border-radius:22px;background:var(--line);cursor:pointer}
button.main{background:var(--accent);color:#fff;font-weight:600}
button:disabled{opacity:.5}
:focus-visible{outline:2px solid var(--accent);outline-offset:2px}
.quiet{color:var(--ink-3)}
.amount{font-weight:700;font-variant-numeric:tabular-nums}
`

/** The screen to which somebody comes back who was led away; never an address of somebody else's. */
export const ownScreen = (to = '') => /^\/(pages\/[\w/]+(\?[^#\s]*)?)?(?=#|$)/.exec(to)?.[0] ?? '/'

interface Page {
  title: string
  style: string
  body: Html
  /** Our own code; never anything that was sent to us. */
  script?: string
  /** The app may show it in a frame. */
  framed?: boolean
  /**
   * Leads on to a provider of payments, which wants to see whose page sends the payer; WeChat's browser
   * puts scripts of its own into it.
   */
  leadsToPay?: boolean
}

export async function answerPage(c: Context, page: Page, status: 200 | 400 | 401 | 404 = 200) {
  const nonce = randomBytes(16).toString('base64url')
  const own = [
    `default-src 'none'`,
    `style-src 'nonce-${nonce}'`,
    `script-src 'nonce-${nonce}'`,
    `img-src 'self'`,
    `connect-src 'self'`,
  ]
  const rules = [
    ...(page.leadsToPay ? [] : own),
    `form-action 'self'`,
    `base-uri 'none'`,
    `frame-ancestors ${page.framed ? `'self'` : `'none'`}`,
  ]
  c.header('Content-Security-Policy', rules.join('; '))
  c.header('X-Content-Type-Options', 'nosniff')
  c.header('Referrer-Policy', page.leadsToPay ? 'strict-origin' : 'same-origin')
  c.header('Cache-Control', 'no-store')
  const script =
    page.script &&
    html`<script nonce="${nonce}">
      ${raw(page.script)}
    </script>`
  return c.html(
    html`<!doctype html>
      <html lang="zh-CN">
        <head>
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
          <link rel="icon" href="/icons/192.png" />
          <title>${page.title}</title>
          <style nonce="${nonce}">
            ${raw(look + page.style)}
          </style>
        </head>
        <body>
          ${page.body} ${script}
        </body>
      </html>`,
    status,
  )
}
