import { setTimeout as wait } from 'node:timers/promises'
import { Hono, type Context } from 'hono'
import { deleteCookie, getCookie, getSignedCookie, setCookie, setSignedCookie } from 'hono/cookie'
import { csrf } from 'hono/csrf'
import { html } from 'hono/html'
import type { Connection } from '../../db/connection'
import { transaction } from '../../db/transaction'
import { logError } from '../../log'
import { Refusal } from '../../refusal'
import { answerPage, type Html } from '../page'
import { deskPages } from './pages'
import type { Form } from './parts'
import { deskPassword, isDeskPassword } from './password'
import { style } from './style'

const halfDay = 12 * 3600
const cookie = { path: '/desk', httpOnly: true, sameSite: 'Strict' } as const

/** The second tap of a double one would be refused, and hide that the first did its work. */
const sendOnce = `addEventListener('submit',event=>setTimeout(()=>{
for(const button of event.target.querySelectorAll('button'))button.disabled=true
}))`

async function mayEnter(c: Context) {
  const until = await getSignedCookie(c, deskPassword(), 'desk')
  return Number(until) > Date.now()
}

const door = (c: Context, said = '') =>
  answerPage(
    c,
    {
      title: '运营台',
      style,
      body: html`<form class="door" method="post" action="/desk/enter">
        <h1>运营台</h1>
        <p class="quiet">密码在启动服务的窗口中显示</p>
        <input name="password" type="password" aria-label="密码" autofocus required />
        ${said && html`<p role="alert">${said}</p>`}
        <button class="main">进入</button>
      </form>`,
    },
    said ? 401 : 200,
  )

/** The desk of the one who runs the service, for all that happens outside the app. */
export function desk({ db }: Connection) {
  async function frame(c: Context, title: string, current: string, body: Html) {
    const waiting = await Promise.all(deskPages.map((page) => page.waiting?.(db) ?? 0))
    const said = getCookie(c, 'said')
    if (said) deleteCookie(c, 'said', cookie)
    const entry = (path: string, label: string, count = 0) =>
      html`<a href="/desk${path && `/${path}`}" ${path === current ? 'aria-current=page' : ''}
        >${label}${count ? html`<b>${count}</b>` : ''}</a
      >`
    return answerPage(c, {
      title: `${title} · 运营台`,
      style,
      script: sendOnce,
      body: html`<nav>
          <strong>Velvora</strong>
          ${deskPages.map((page, n) => entry(page.path, page.title, waiting[n]))}
          <form method="post" action="/desk/leave"><button>退出</button></form>
        </nav>
        <main>
          <h1>${title}</h1>
          ${said ? html`<p class="said" role="status">${said}</p>` : ''} ${body}
        </main>`,
    })
  }

  return new Hono()
    .use(csrf())
    .post('/enter', async (c) => {
      const { password } = await c.req.parseBody()
      if (!isDeskPassword(String(password ?? ''))) {
        await wait(500)
        return door(c, '密码不正确')
      }
      const until = String(Date.now() + halfDay * 1000)
      await setSignedCookie(c, 'desk', until, deskPassword(), { ...cookie, maxAge: halfDay })
      return c.redirect('/desk', 303)
    })
    .use(async (c, next) => ((await mayEnter(c)) ? next() : door(c)))
    .post('/leave', (c) => {
      deleteCookie(c, 'desk', cookie)
      return c.redirect('/desk', 303)
    })
    .get('/', (c) => c.redirect(`/desk/${deskPages[0]!.path}`))
    .get('/:page', async (c) => {
      const page = deskPages.find(({ path }) => path === c.req.param('page'))
      if (!page) return c.notFound()
      return frame(c, page.title, page.path, await page.show(db, c.req.query()))
    })
    .post('/:page/:action', async (c) => {
      const page = deskPages.find(({ path }) => path === c.req.param('page'))
      const act = page?.actions?.[c.req.param('action')]
      if (!act) return c.notFound()
      const form = (await c.req.parseBody()) as Form
      const said = await transaction(db, (tx) => act(tx, form)).catch((error) => {
        if (error instanceof Refusal) return error.message
        logError('on the desk', error)
        return '操作失败，请查看服务日志'
      })
      setCookie(c, 'said', said || '操作成功', { ...cookie, maxAge: 20 })
      return c.redirect(`/desk/${page!.path}`, 303)
    })
}
