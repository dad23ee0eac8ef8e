/*
 * Hands out a workbook that holds only the stock heads and takes a filled-in one back. An import
 * goes from the session through the received form and the rows of the sheet into `importStock`.
 * Whatever is thrown on the way becomes a reply in the route, so `takeStock` returns nothing and
 * its plain end means success.
 */
import { readFile } from 'node:fs/promises'
import { Hono, type Context } from 'hono'
import { replyCodes } from '@contract/reply'
import type { Connection } from '../db/connection'
import { transaction } from '../db/transaction'
import { mostRows } from '../db/lists'
import { importStock, stockHeads } from '../domain/album/stock'
import { logError } from '../log'
import { incoming } from '../media/store'
import { Refusal } from '../refusal'
import { callerOf } from '../sessions'
import { readSpreadsheet } from '../spreadsheet/read'
import { oldWorkbook } from '../spreadsheet/write'
import { receiveForm } from './form'

const longest = 11 * 1024 * 1024

/** The template for the stock of many posts, and the way back of a filled-in one. */
export const stockSheets = (connection: Connection) =>
  new Hono()
    .get('/excel/:file', async (c) => {
      if (!c.req.param('file').endsWith('.xls')) return c.notFound()
      return c.body(await oldWorkbook([stockHeads]), 200, {
        'Content-Type': 'application/vnd.ms-excel',
        'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent('商品数据一键导入模板.xls')}`,
      })
    })
    .post('/api/productAlbumApi/exclImportAction', async (c) => {
      try {
        await takeStock(c, connection)
        return c.json({ code: replyCodes.done, msg: '导入成功', data: null })
      } catch (error) {
        // A `Refusal` brings its own code and words for the caller; anything else goes to the log,
        // and the caller gets one general sentence. Both leave the HTTP status at 200, so only
        // `code` tells the outcome.
        if (error instanceof Refusal)
          return c.json({ code: error.code, msg: error.message, data: error.data })
        logError('an import of stock', error)
        return c.json({ code: replyCodes.refused, msg: '导入失败，请重试', data: null })
      }
    })

async function takeStock(c: Context, { db }: Connection) {
  const caller = await callerOf(db, c.req.header('token') ?? '')
  // Without a `file` part an empty buffer goes on to `readSpreadsheet`.
  const file = await receiveForm(c.req.raw, incoming, longest, async ({ files }) =>
    files.file ? readFile(files.file.path) : Buffer.alloc(0),
  )
  const rows = await readSpreadsheet(file, { most: mostRows + 1 })
  await transaction(db, (inside) => importStock(inside, caller.userId, rows))
}
