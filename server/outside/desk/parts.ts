import { html } from 'hono/html'
import { barePhone } from '@contract/rules/mobile'
import type { Db } from '../../db/connection'
import type { Html } from '../page'

export type Form = Record<string, string>

/** One subject of the desk, at /desk/<path>. */
export interface DeskPage {
  path: string
  title: string
  /** How many things wait to be done here. */
  waiting?(db: Db): Promise<number>
  show(db: Db, query: Form): Promise<Html>
  /**
   * The work of the page's buttons, each in one transaction; the answer is told to the operator, a
   * refusal too. People's apps are told by `announce(db, userId, frame)`.
   */
  actions?: Record<string, (db: Db, form: Form) => Promise<string | void>>
}

type Cell = Html | string | number

/** Rows of a list; inserted texts are escaped. */
export function table(heads: string[], rows: Cell[][], ifEmpty = '这里还没有内容') {
  if (!rows.length) return html`<p class="empty">${ifEmpty}</p>`
  const cells = (row: Cell[]) =>
    row.map((cell, n) => html`<td data-head="${heads[n]}">${cell}</td>`)
  return html`<table>
    <thead>
      <tr>
        ${heads.map((head) => html`<th>${head}</th>`)}
      </tr>
    </thead>
    <tbody>
      ${rows.map(
        (row) =>
          html`<tr>
            ${cells(row)}
          </tr>`,
      )}
    </tbody>
  </table>`
}

/** A button that runs an action of the page with the given fields; `inside` may ask for more. */
export const action = (
  page: string,
  name: string,
  label: string,
  fields: Form = {},
  { main = false, inside = '' as Html | string } = {},
) =>
  html`<form method="post" action="/desk/${page}/${name}">
    ${Object.entries(fields).map(
      ([field, value]) => html`<input type="hidden" name="${field}" value="${value}" />`,
    )}
    ${inside}<button class="${main ? 'main' : ''}">${label}</button>
  </form>`

export const phoneField = html`<input
  name="phone"
  inputmode="tel"
  placeholder="手机号"
  aria-label="手机号"
  required
/>`

/** The operator copies it from wherever somebody wrote it. */
export const phoneIn = ({ phone = '' }: Form) => barePhone(phone)

/** Never broken in two. */
export const unbroken = (text: string | number) => html`<span class="whole">${text}</span>`

export const amount = (yuan: string) => html`<span class="amount">￥${yuan}</span>`
