import { html } from 'hono/html'
import type { PaperState } from '@contract/rules/application'
import type { Db } from '../../db/connection'
import { readAccount } from '../../domain/accounts/accounts'
import { action, type Form } from './parts'

/** The states of papers that somebody hands in and the operator answers. */
export const paperStands: Record<PaperState, string> = {
  none: '未提交',
  asked: '待审核',
  granted: '已通过',
  refused: '已拒绝',
}

/** A paper, to be opened at its full size. */
export const picture = (address: string, label: string) =>
  address && html`<a href="${address}" target="_blank"><img src="${address}" alt="${label}" /></a>`

const reason = html`<input
  name="reason"
  placeholder="拒绝原因"
  aria-label="拒绝原因"
  maxlength="200"
/>`

/** `tells`: whoever handed them in is told the reason of a refusal. */
export const decisionButtons = (page: string, id: string, { tells = false } = {}) =>
  html`${action(page, 'grant', '通过', { id }, { main: true })}
  ${action(page, 'refuse', '拒绝', { id }, { inside: tells ? reason : '' })}`

type Decide = (
  db: Db,
  userId: string,
  state: 'granted' | 'refused',
  reason: string,
) => Promise<unknown>

/** The actions behind the buttons. */
export function decisions(decide: Decide) {
  const decision = (state: 'granted' | 'refused') =>
    async function (db: Db, { id = '', reason: why = '' }: Form) {
      await decide(db, id, state, why.trim())
      const { name, phone } = await readAccount(db, id)
      return `${paperStands[state]}：${name} ${phone}`
    }
  return { grant: decision('granted'), refuse: decision('refused') }
}
