/*
 * Answers /transfer/:key with a page on which somebody at a computer uploads a spreadsheet of
 * goods for one shop. The key in the address is first resolved to a shop, and a key that leads to
 * none gives "not found" before a form is received. GET shows the form or, with a template query,
 * the empty workbook; POST reads the file, passes its rows to sendTransfer and shows the form
 * again with the outcome. form and fault build what both handlers answer, so a failed upload still
 * ends on a page from which one can try again.
 */
import { readFile } from 'node:fs/promises'
import { Hono, type Context } from 'hono'
import { html } from 'hono/html'
import type { Connection } from '../db/connection'
import { transaction } from '../db/transaction'
import { receiverOf, sendTransfer, shopOfUpload, transferHeads } from '../domain/billing/transfers'
import { receiveForm } from '../http/form'
import { logError } from '../log'
import { incoming } from '../media/store'
import { Refusal } from '../refusal'
import { readSpreadsheet } from '../spreadsheet/read'
import { workbook } from '../spreadsheet/write'
import { answerPage, type Html } from './page'

/**
 * The limit handed to receiveForm for an upload, 11,534,336 bytes.
 */
const longest = 11 * 1024 * 1024

/**
 * The two role selectors colour the notes by the same attributes that the handler for POST and
 * fault write, so role and style have to change together.
 */
const style = `
main{display:grid;gap:16px;width:min(480px,92vw);margin:12vh auto auto;padding:32px;border-radius:16px;background:#fff}
form{display:grid;gap:16px}
input{padding:24px 16px;border:1px dashed #d5d9de;border-radius:12px}
[role=status]{padding:12px 16px;border-radius:12px;background:#e8f7ee;color:#0a7a3f}
[role=alert]{padding:12px 16px;border-radius:12px;background:#fff4ef;color:#c93a0a}
a{text-decoration:underline}
`

/** Where a computer sends lists of goods to a shop; whoever has the address may. */
export function transfers({ db }: Connection) {
  const page = (c: Context, body: Html, shop = '') =>
    answerPage(c, {
      title: ['发送调拨单', shop].filter(Boolean).join(' · '),
      style,
      body: html`<main>
        <h1>发送调拨单</h1>
        ${body}
      </main>`,
    })
  // Only the words of a Refusal reach the visitor. Other errors go to the log, and the page shows
  // a general sentence instead.
  function fault(error: unknown) {
    if (!(error instanceof Refusal)) logError('a transfer order', error)
    const words = error instanceof Refusal ? error.message : '发送失败，请重试'
    return html`<p role="alert">${words}</p>`
  }
  // If receiverOf fails, its fault replaces the whole page, and what was passed as said isn't
  // shown. The form names no action, so it posts to the address it was opened at and the key stays
  // with it; the template link keeps the path in the same way.
  async function form(c: Context, shopId: string, said: Html | string = '') {
    try {
      const { name } = await receiverOf(db, shopId)
      return page(
        c,
        html`<p class="quiet">发送到「${name}」，对方在手机上接收后入库</p>
          ${said}
          <form method="post" enctype="multipart/form-data">
            <input name="file" type="file" accept=".xls,.xlsx" aria-label="表格" required />
            <button class="main">发送</button>
          </form>
          <p class="quiet">
            表格需要有这些列：${transferHeads.join('、')}。<a href="?template=1">下载模板</a>
          </p>`,
        name,
      )
    } catch (error) {
      return page(c, fault(error))
    }
  }

  return new Hono()
    .get('/transfer/:key', async (c) => {
      const shopId = await shopOfUpload(db, c.req.param('key'))
      if (!shopId) return c.notFound()
      if (!c.req.query('template')) return form(c, shopId)
      // The workbook holds a single row, made of the same transferHeads that the page lists. The
      // name of the file is percent-encoded because a header can't carry Chinese characters as
      // they are.
      return c.body(await workbook([transferHeads]), 200, {
        'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
        'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent('调拨单模板.xlsx')}`,
      })
    })
    .post('/transfer/:key', async (c) => {
      const shopId = await shopOfUpload(db, c.req.param('key'))
      if (!shopId) return c.notFound()
      try {
        // A form without a part named "file" yields an empty buffer, which then goes to
        // readSpreadsheet like an upload.
        const file = await receiveForm(c.req.raw, incoming, longest, async ({ files }) =>
          files.file ? readFile(files.file.path) : Buffer.alloc(0),
        )
        const rows = await readSpreadsheet(file)
        // sendTransfer works on tx and not on db, so that its writes belong to one transaction.
        const pieces = await transaction(db, (tx) => sendTransfer(tx, shopId, rows))
        return await form(c, shopId, html`<p role="status">已发送，共${pieces}件</p>`)
      } catch (error) {
        return form(c, shopId, fault(error))
      }
    })
}
