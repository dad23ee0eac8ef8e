import { boolean, pgTable, text } from 'drizzle-orm/pg-core'
import { moment } from './columns'

/** How a service outside answers, as all processes together have seen it. */
export const serviceHealth = pgTable('service_health', {
  name: text().primaryKey(),
  answeredTime: moment(),
  /** Since when it hasn't answered; nothing while it does. */
  silentSince: moment(),
  /** Its last no, in its own words. */
  refusal: text().notNull().default(''),
  refusedTime: moment(),
})

/** An access token of a service, which holds for a while and is used by all processes. */
export const lentToken = pgTable('lent_token', {
  name: text().primaryKey(),
  value: text().notNull().default(''),
  endTime: moment().notNull(),
  /** The last question for a new one was in vain. */
  isRefused: boolean().notNull().default(false),
  /** Until then somebody is asking for the next one. */
  askedUntil: moment().notNull(),
})
