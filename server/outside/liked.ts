/*
 * Draws a page of tiles for the favourites behind a share. The rows come from sharedRows by the id
 * of the share, while the name in the title is taken from the caller's parameters. The html helper
 * escapes the texts put into it, and nested templates pass through as markup.
 */
import type { Context } from 'hono'
import { html } from 'hono/html'
import type { Db } from '../db/connection'
import { sharedRows } from '../domain/album/favourites'
import { answerPage } from './page'

const style = `
body{max-width:480px;margin:0 auto;padding:16px 12px}
h1{padding:0 4px 12px;font-size:18px}
main{display:grid;grid-template-columns:1fr 1fr;gap:8px}
main a{overflow:hidden;border-radius:12px;background:#fff}
img{display:block;width:100%;aspect-ratio:1;object-fit:cover;background:var(--line)}
p{display:-webkit-box;overflow:hidden;margin:8px 10px 10px;-webkit-box-orient:vertical;-webkit-line-clamp:2}
`

/** Stands for the page of the mini program that a card with favourites opens. */
export async function likedPage(
  c: Context,
  db: Db,
  { shareId = '', name = '' }: Record<string, string>,
) {
  const rows = await sharedRows(db, shareId)
  const title = `${name}的收藏列表`
  // The owner goes along as bindId, so that the link names the seller as well as the goods.
  const tiles = rows.map(
    ({ id, ownerId, text, cover }) => html`
      <a href="/static/share/?share=4&id=${id}&bindId=${ownerId}">
        <img src="${cover}" alt="" loading="lazy" />
        <p>${text}</p>
      </a>
    `,
  )
  // The count in brackets is of the rows found now; with none left, a sentence takes the place of
  // the grid.
  const body = html`<h1>${title}（${rows.length}）</h1>
    ${rows.length ? html`<main>${tiles}</main>` : html`<p class="quiet">这些商品已下架</p>`}`
  return answerPage(c, { title, style, body })
}
