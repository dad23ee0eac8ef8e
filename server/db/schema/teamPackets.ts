import { integer, jsonb, pgTable, primaryKey, uniqueIndex } from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'

/** A team's rewards, in cents. */
export interface TeamTerms {
  minCondition: number
  /** "1" from `startTime` to `endTime`, "2" on the day on which a coupon is given. */
  timeType: '1' | '2'
  startTime: string
  endTime: string
  /** Coupons of whoever gathered the team, once it is complete. */
  captainNum: number
  captainAmount: number
  memberAmounts: [number, number, number]
}

/** A shop's offer to people who bring friends. */
export const teamTerms = pgTable('team_terms', {
  shopId: idColumn().primaryKey(),
  terms: jsonb().$type<TeamTerms>().notNull(),
})

/** Somebody's team for a shop. What was promised when it began holds to its end. */
export const packetTeam = pgTable(
  'packet_team',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    captainId: idColumn().notNull(),
    terms: jsonb().$type<TeamTerms>().notNull(),
    createTime: moment().notNull(),
    completeTime: moment(),
  },
  (t) => [uniqueIndex('packet_team_captain').on(t.shopId, t.captainId)],
)

export const packetTeamMember = pgTable(
  'packet_team_member',
  {
    teamId: idColumn().notNull(),
    userId: idColumn().notNull(),
    /** From 1 to 3, in the order of their coming. */
    place: integer().notNull(),
    amount: cents().notNull(),
    time: moment().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.teamId, t.userId] }),
    uniqueIndex('packet_team_place').on(t.teamId, t.place),
  ],
)
