/*
 * Answers with a JPEG drawn from the query alone: the goods' picture, up to three facts beside it
 * and the total below. The amounts are checked first, then placeFor picks the line to wait in, and
 * drawPoster does the drawing.
 */
import { accent } from '@contract/rules/accent'
import { Hono } from 'hono'
import { sumText } from '@contract/rules/sumText'
import type { Connection } from '../db/connection'
import { drawPoster, type Piece } from '../media/poster'
import { placeFor } from './drawing'

/**
 * One to ten digits with at most two decimals, anchored at both ends, so no other words can be
 * drawn as an amount. A missing amount is refused too.
 */
const amount = /^\d{1,10}(\.\d{1,2})?$/
const ink = '#4e5969'

/** The picture of a forwarded order: its first goods and what they come to. */
export const orderCard = ({ db }: Connection) =>
  new Hono().get('/api/shareApi/orderCard', async (c) => {
    const { image = '', goods = '', total = '', freight = '', code = '' } = c.req.query()
    if (![goods, total, freight].every((text) => amount.test(text)) || code.length > 50)
      return c.text('参数有误', 400)
    // Facts without text are dropped before the rows are numbered, so without a code the amounts
    // move up and leave no gap.
    const facts = [
      ['货号', code],
      ['商品金额', sumText(goods)],
      ['运费', sumText(freight)],
    ].filter(([, text]) => text)
    // Rows stand 56 apart, at y 40, 96 and 152, with the label on the left and the value ending at
    // x 710.
    const rows = facts.flatMap(([label, text], n): Piece[] => {
      const row = { y: 40 + n * 56, size: 28, lines: 1 }
      return [
        { ...row, text: label!, x: 400, color: ink },
        { ...row, text: text!, x: 710, align: 'end', width: 190 },
      ]
    })
    const poster = {
      width: 750,
      height: 600,
      pieces: [
        { picture: image.replace(/\?.*/, ''), x: 40, y: 40, width: 320, height: 320, radius: 16 },
        ...rows,
        { fill: '#eceef1', x: 40, y: 400, width: 670, height: 2 },
        { text: '订单金额', x: 40, y: 462, size: 36, color: ink },
        {
          text: sumText(total),
          x: 710,
          y: 440,
          size: 64,
          color: accent,
          bold: true,
          align: 'end',
        },
      ] satisfies Piece[],
    }
    // The place is awaited first, so a stranger over the measure is turned away before any drawing
    // starts.
    const picture = await drawPoster(poster, await placeFor(db, c))
    return c.body(new Uint8Array(picture), 200, {
      'Content-Type': 'image/jpeg',
      'Cache-Control': 'public, max-age=86400',
    })
  })
