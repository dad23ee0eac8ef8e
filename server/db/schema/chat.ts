import { sql } from 'drizzle-orm'
import {
  bigint,
  boolean,
  index,
  integer,
  pgTable,
  primaryKey,
  smallint,
  text,
  uniqueIndex,
} from 'drizzle-orm/pg-core'
import type { ChatType } from '@contract/rules/chat'
import type { GroupRoleCode } from '@contract/rules/group'
import { idColumn, moment } from './columns'

const place = () => bigint({ mode: 'number' })

/** A conversation: of two, of a group chat or of a team. Nothing but counts, since every message writes here. */
export const chat = pgTable('chat', {
  id: idColumn().primaryKey(),
  kind: text().$type<ChatType>().notNull(),
  /** Messages have the places 1, 2, 3 … */
  lastPlace: place().notNull().default(0),
  /** The number of the last change of who is in it. */
  members: integer().notNull().default(1),
  /** Only the owner and the assistants may speak. */
  muted: boolean().notNull().default(false),
  /** The two of a private one, so that there is only one of them. */
  pair: text().unique(),
})

/** A group chat or a team; its id is that of its chat. */
export const team = pgTable(
  'team',
  {
    id: idColumn().primaryKey(),
    ownerId: idColumn().notNull(),
    name: text().notNull(),
    head: text().notNull().default(''),
    description: text().notNull().default(''),
    notice: text().notNull().default(''),
    /** Codes of `groupRules`. */
    publishRule: smallint().notNull().default(0),
    inviteRule: smallint().notNull().default(0),
    createTime: moment().notNull(),
  },
  (t) => [index('team_owner').on(t.ownerId)],
)

export const chatMember = pgTable(
  'chat_member',
  {
    chatId: idColumn().notNull(),
    userId: idColumn().notNull(),
    readPlace: place().notNull().default(0),
    muted: boolean().notNull().default(false),
    /** Private talks alone have these; without a time they stand in no list until the next message. */
    lastPlace: place().notNull().default(0),
    lastTime: moment(),
    /** A code of `groupRoles`. */
    role: text().$type<GroupRoleCode>().notNull().default('0'),
    /** The name inside the group; "" for the account's own. */
    noteName: text().notNull().default(''),
    /** Listed where a rule names its members. */
    mayPublish: boolean().notNull().default(false),
    mayInvite: boolean().notNull().default(false),
    /** Lets in whoever got an invitation of this member; none until the first one is made. */
    inviteKey: text(),
    pinned: boolean().notNull().default(false),
    /** The album receives what others publish in the team. */
    synced: boolean().notNull().default(false),
    /** Since when a talk stands in the list of those that began with a message to many. */
    massTime: moment(),
    joinTime: moment().notNull(),
    /** When the member last looked at the home of a team. */
    visitTime: moment(),
  },
  (t) => [
    primaryKey({ columns: [t.chatId, t.userId] }),
    index('chat_member_list').on(t.userId, t.lastTime.desc().nullsLast()),
    index('chat_member_unread')
      .on(t.userId)
      .where(sql`${t.lastPlace} > ${t.readPlace}`),
    index('chat_member_mass')
      .on(t.userId)
      .where(sql`${t.massTime} is not null`),
  ],
)

/** People who were removed from a group: invitations let them in no more. */
export const groupRemoval = pgTable(
  'group_removal',
  { chatId: idColumn().notNull(), userId: idColumn().notNull() },
  (t) => [primaryKey({ columns: [t.chatId, t.userId] }), index('group_removal_user').on(t.userId)],
)

export const message = pgTable(
  'message',
  {
    chatId: idColumn().notNull(),
    place: place().notNull(),
    /** "" for what the server says. */
    senderId: idColumn().notNull(),
    /** The name that the sender's phone gave it: one that comes again is stored once. */
    key: text().notNull(),
    /** A code of `messageTypes`. */
    type: smallint().notNull(),
    body: text().notNull(),
    duration: text().notNull().default(''),
    orderId: text().notNull().default(''),
    time: moment().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.chatId, t.place] }),
    uniqueIndex('message_key').on(t.chatId, t.senderId, t.key),
  ],
)

/** Messages to many at once, kept to be sent again. */
export const massMessage = pgTable(
  'mass_message',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    message: text().notNull(),
    images: text().array().notNull(),
    time: moment().notNull(),
  },
  (t) => [index('mass_message_user').on(t.userId, t.time)],
)
