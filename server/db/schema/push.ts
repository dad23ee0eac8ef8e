import { index, jsonb, pgTable, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** The keys by which this server proves itself to push services. New ones would make all phones unreachable. */
export const pushKeys = pgTable('push_keys', {
  id: text().primaryKey(),
  publicKey: text().notNull(),
  privateKey: text().notNull(),
})

/** The addresses of signed-in phones while the app is closed; a session is one phone. */
export const pushSubscription = pgTable(
  'push_subscription',
  {
    tokenHash: text().primaryKey(),
    userId: idColumn().notNull(),
    endpoint: text().notNull(),
    /** The phone's own keys: only it can read what is sent there. */
    p256dh: text().notNull(),
    auth: text().notNull(),
  },
  (t) => [
    index('push_subscription_user').on(t.userId),
    index('push_subscription_endpoint').on(t.endpoint),
  ],
)

/** Notices on their way; they begin it when their transaction has ended well. */
export const pushNotice = pgTable('push_notice', {
  id: idColumn().primaryKey(),
  userId: idColumn().notNull(),
  notice: jsonb().$type<{ title: string; text: string; open: string }>().notNull(),
  time: moment().notNull(),
})

/** Messages on their way to people who follow the operator's account at WeChat. */
export const wechatNotice = pgTable('wechat_notice', {
  id: idColumn().primaryKey(),
  userId: idColumn().notNull(),
  openId: text().notNull(),
  title: text().notNull(),
  text: text().notNull(),
  orderId: text().notNull(),
  /** The app's address that a tap opens. */
  open: text().notNull(),
  time: moment().notNull(),
  /** Since then it may have reached WeChat, which gave no answer. */
  lostTime: moment(),
})
