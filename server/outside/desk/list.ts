import { and, ilike, or, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { html } from 'hono/html'
import { containing, partsOf, type Page } from '../../db/lists'
import type { Html } from '../page'
import type { Form } from './parts'

const pageLength = 50

interface Searched extends Page {
  search: string
}

interface LongList<Row> {
  /** What a search looks at: "单号、店铺". */
  searched: string
  read(page: Searched): Promise<Row[]>
  show(rows: Row[]): Html
}

const linkTo = (search: string, page: number) =>
  `?${new URLSearchParams({ search, page: `${page}` })}`

/** A list that grows for years: a page of it, with a search above and the way to the others below. */
export async function longList<Row>(query: Form, { searched, read, show }: LongList<Row>) {
  const search = query.search?.trim() ?? ''
  const page = Math.max(1, Math.floor(Number(query.page)) || 1)
  // One row more than is shown tells that another page follows.
  const rows = await read({ search, limit: pageLength + 1, offset: (page - 1) * pageLength })
  const last = rows.length <= pageLength
  return html`<form class="search" role="search">
      <input
        type="search"
        name="search"
        value="${search}"
        placeholder="${searched}"
        aria-label="${searched}"
      />
      <button>搜索</button>
      ${search && html`<a href="?">显示全部</a>`}
    </form>
    ${
      search && !rows.length
        ? html`<p class="empty">没有找到“${search}”</p>`
        : show(rows.slice(0, pageLength))
    }
    ${
      page === 1 && last
        ? ''
        : html`<p class="turn">
            ${page > 1 ? html`<a href="${linkTo(search, page - 1)}" rel="prev">上一页</a>` : ''}
            <span>第${page}页</span>
            ${last ? '' : html`<a href="${linkTo(search, page + 1)}" rel="next">下一页</a>`}
          </p>`
    }`
}

/** The rows that hold all parts of a search, each in one of these columns. */
export const foundIn = (columns: AnyPgColumn[], search: string): SQL | undefined =>
  and(...partsOf(search).map((part) => or(...columns.map((one) => ilike(one, containing(part))))))
