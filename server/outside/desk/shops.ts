/*
 * Lists the shops with a button for each right in switches, and turns such a right on or off. The
 * keys of switches are columns of the shop table as well as values in the form, so one object
 * gives the table its headings, the rows their buttons and turn its check.
 */
import { and, desc, eq, isNull, ne, notLike } from 'drizzle-orm'
import { html } from 'hono/html'
import { erasedPhone } from '../../context'
import { account, shop } from '../../db/schema'
import { readAccount } from '../../domain/accounts/accounts'
import { collectOutside } from '../../domain/wallet/ahead'
import { refuse } from '../../refusal'
import { foundIn, longList } from './list'
import { action, table, unbroken, type DeskPage } from './parts'

/** The rights that the operator turns on for a shop, with the words for them. */
const switches = {
  /** Its buyers pay it themselves, outside the app. */
  offline: '线下收款',
  /** The shop reads the phones of its visitors whole. */
  showVisitorPhone: '访客手机号',
} as const
type Switch = keyof typeof switches
/**
 * Object.keys returns plain strings, hence the cast. The order of the keys is the order of the
 * columns, in the heading and in the rows alike.
 */
const all = Object.keys(switches) as Switch[]

/** Who sells, and what they may beyond what everybody may. */
export const shops: DeskPage = {
  path: 'shops',
  title: '店铺',
  show: (db, query) =>
    longList(query, {
      searched: '店铺或其手机号',
      // Accounts of shopType '0', removed accounts and those whose phone has the erased form are
      // left out. The id settles the order of accounts created at the same time, which keeps the
      // pages apart.
      read: ({ search, limit, offset }) =>
        db
          .select({ id: account.id, name: account.name, phone: account.phone, shop })
          .from(account)
          .innerJoin(shop, eq(shop.userId, account.id))
          .where(
            and(
              ne(account.shopType, '0'),
              isNull(account.removalTime),
              notLike(account.phone, erasedPhone('%')),
              foundIn([account.name, account.phone], search),
            ),
          )
          .orderBy(desc(account.createTime), desc(account.id))
          .limit(limit)
          .offset(offset),
      // The button that turns a right off sends no "on" at all; the one that turns it on sends
      // '1'. That is how turn tells them apart.
      show: (rows) =>
        table(
          ['店铺', '手机号', ...all.map((one) => switches[one])],
          rows.map(({ id, name, phone, shop: own }) => [
            name,
            unbroken(phone),
            ...all.map((one) =>
              own[one]
                ? html`${unbroken('已开启')} ${action('shops', 'turn', '关闭', { id, switch: one })}`
                : action('shops', 'turn', '开启', { id, switch: one, on: '1' }),
            ),
          ]),
          '还没有店铺',
        ),
    }),
  actions: {
    async turn(db, { id = '', on, ...form }) {
      // The name from the form becomes a column name in set below, so it must be one of the known
      // keys first.
      const turned = all.find((one) => one === form.switch) ?? refuse('没有这个开关')
      const { name } = await readAccount(db, id)
      // The offline right goes through collectOutside instead of a plain update of the column; the
      // other right is just written to the shop's row.
      if (turned === 'offline') await collectOutside(db, id, Boolean(on))
      else
        await db
          .update(shop)
          .set({ [turned]: Boolean(on) })
          .where(eq(shop.userId, id))
      return `${name}：${on ? '已开启' : '已关闭'}${switches[turned]}`
    },
  },
}
