/*
 * Serves the operator desk under /desk: a door that asks for the password, a frame with the menu
 * around each page, and one route that runs the pages' actions. The order of routes matters:
 * `/enter` stands before the `isInside` check, and whatever is registered after that check gets
 * the door instead while nobody has entered. An action ends in a redirect, and its answer travels
 * in the cookies `said` and `refused`, which `frame` shows once and clears. Reloading the page
 * therefore repeats a GET and not the work.
 */
import { Hono, type Context } from 'hono'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import { csrf } from 'hono/csrf'
import { html } from 'hono/html'
import type { Connection } from '../../db/connection'
import { transaction } from '../../db/transaction'
import { fieldsOf, longestOfStranger, textOf, type Incoming } from '../../http/form'
import { logError } from '../../log'
import { Refusal } from '../../refusal'
import { settings } from '../../settings'
import { answerPage, type Html } from '../page'
import { deskPages } from './pages'
import type { Form } from './parts'
import { style } from './style'
import { cookie, enter, isInside, leave, note } from './visits'

/**
 * The second tap of a double one would be refused, and hide that the first did its work. What was typed
 * stands there again when it was refused. On a phone the menu is a strip, which shows where one is.
 */
const behaviour = `addEventListener('submit',({target})=>{
if(target.method!=='post')return
const typed=[...target.elements].filter(({name})=>name).map(({name,type,value})=>[name,type,value])
sessionStorage.sent=JSON.stringify([target.action,typed])
setTimeout(()=>{for(const button of target.querySelectorAll('button'))button.disabled=true})
})
const [action,typed]=JSON.parse(sessionStorage.sent??'["",[]]')
sessionStorage.removeItem('sent')
const refused=document.querySelector('main [role=alert]')&&[...document.forms].find((form)=>
form.action===action&&typed.every(([name,type,value])=>type!=='hidden'||form.elements[name]?.value===value))
if(refused)for(const [name,,value] of typed)refused.elements[name].value=value
document.querySelector('[aria-current]').scrollIntoView({block:'nearest',inline:'center'})`

/**
 * Chosen once when the module loads, and shown at the door on every visit.
 */
const whereItIs = settings.production ? '密码由服务器的管理员保管' : '密码在启动服务的窗口中显示'

const door = (c: Context, said = '') =>
  answerPage(
    c,
    {
      title: '运营台',
      style,
      body: html`<form class="door" method="post" action="/desk/enter">
        <h1>运营台</h1>
        <p class="quiet">${whereItIs}</p>
        <input name="password" type="password" aria-label="密码" autofocus required />
        ${said && html`<p role="alert">${said}</p>`}
        <button class="main">进入</button>
      </form>`,
    },
    said ? 401 : 200,
  )

/** The desk of the one who runs the service, for all that happens outside the app. */
export function desk({ db }: Connection) {
  const pages = deskPages()
  async function frame(c: Context, title: string, current: string, body: Html) {
    // All counts are asked for at once. Results keep the order of `pages`, so `waiting[n]` belongs
    // to the nth menu entry. A page without `waiting` counts 0, which `entry` shows as no number.
    const waiting = await Promise.all(pages.map((page) => page.waiting?.(db) ?? 0))
    const said = getCookie(c, 'said')
    const refused = getCookie(c, 'refused')
    // Browsers drop a cookie only if path and domain match those it was set with, so the same
    // `cookie` options are given here as when the action set it. Otherwise the old answer would
    // stay until it expires.
    for (const name of ['said', 'refused']) if (getCookie(c, name)) deleteCookie(c, name, cookie)
    const entry = (path: string, label: string, count = 0) =>
      html`<a href="/desk${path && `/${path}`}" ${path === current ? 'aria-current=page' : ''}
        >${label}${count ? html`<b>${count}</b>` : ''}</a
      >`
    return answerPage(c, {
      title: `${title} · 运营台`,
      style,
      script: behaviour,
      body: html`<nav>
          <strong>Velvora</strong>
          ${pages.map((page, n) => entry(page.path, page.title, waiting[n]))}
          <form method="post" action="/desk/leave"><button>退出</button></form>
        </nav>
        <main>
          <h1>${title}</h1>
          ${said ? html`<p class="said" role="${refused ? 'alert' : 'status'}">${said}</p>` : ''}
          ${body}
        </main>`,
    })
  }

  return new Hono<Incoming>()
    .use(csrf())
    .post('/enter', async (c) => {
      try {
        const { password = '' } = fieldsOf(await textOf(c.env.incoming, longestOfStranger))
        await enter(db, c, password)
        // Status 303 makes the browser follow with a GET, so a reload doesn't send the password
        // again.
        return c.redirect('/desk', 303)
      } catch (error) {
        // A refusal shows the door again with its reason and status 401. Other errors are passed
        // on, so a broken database isn't told as a wrong password.
        if (error instanceof Refusal) return door(c, error.message)
        throw error
      }
    })
    .use(async (c, next) => ((await isInside(db, c)) ? next() : door(c)))
    .post('/leave', async (c) => {
      await leave(db, c)
      return c.redirect('/desk', 303)
    })
    .get('/', (c) => c.redirect(`/desk/${pages[0]!.path}`))
    .get('/:page', async (c) => {
      const page = pages.find(({ path }) => path === c.req.param('page'))
      if (!page) return c.notFound()
      return frame(c, page.title, page.path, await page.show(db, c.req.query()))
    })
    .post('/:page/:action', async (c) => {
      const page = pages.find(({ path }) => path === c.req.param('page'))
      // Not all pages have actions, so either step may give undefined. Past the next check `page`
      // is known to exist, which is what lets `page!` stand below.
      const act = page?.actions?.[c.req.param('action')]
      if (!act) return c.notFound()
      const form = (await c.req.parseBody()) as Form
      // Twenty seconds last through the redirect; an answer that no page picks up disappears by
      // itself instead of showing up much later.
      const lasting = { ...cookie, maxAge: 20 }
      // The work and its note share one transaction, so neither is kept without the other. The
      // `catch` hangs on the transaction and not inside it: an error swallowed within would let
      // half-done work be committed.
      const said = await transaction(db, async (tx) => {
        // Actions may return nothing; the general words then serve both as the answer and in the
        // note.
        const done = (await act(tx, form)) || '操作成功'
        await note(tx, c, `${page!.title}：${done}`)
        return done
      }).catch((error) => {
        // Set for refusals and unexpected errors alike. It gives the message the role `alert`, by
        // which the page's script knows to put back what was typed.
        setCookie(c, 'refused', '1', lasting)
        if (error instanceof Refusal) return error.message
        // The operator gets a general sentence, while the error itself goes to the log.
        logError('on the desk', error)
        return '操作失败，请查看服务日志'
      })
      setCookie(c, 'said', said, lasting)
      // Back to the same place of a list.
      const place = c.req.header('referer')?.split('?')[1]
      // Only the query is taken from the referer; the path comes from the page found above. After
      // an action on `/desk/papers?search=ab&page=2` the operator returns to that search and its
      // second page.
      return c.redirect(`/desk/${page!.path}${place ? `?${place}` : ''}`, 303)
    })
}
