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
import { idColumn, moment } from './columns'

const place = () => bigint({ mode: 'number' })

/** A conversation: of two, of a group chat or of a team. Nothing but counts, since every message writes here. */
export const chat = pgTable('chat', {
  id: idColumn().primaryKey(),
  kind: text().$type<'private' | 'group' | 'team'>().notNull(),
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
    /** Who may publish, and who may add members: 0 all, 1 the owner, 2 the assistants too, 3 those who are listed. */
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
    /** Of a private talk; without a time it stands in no list until the next message. */
    lastPlace: place().notNull().default(0),
    lastTime: moment(),
    /** "0" member, "1" assistant, "2" owner. */
    role: text().$type<'0' | '1' | '2'>().notNull().default('0'),
    /** The name inside the group; "" for the account's own. */
    noteName: text().notNull().default(''),
    /** Listed for a rule 3. */
    mayPublish: boolean().notNull().default(false),
    mayInvite: boolean().notNull().default(false),
    /** Lets in whoever got an invitation of this member; none until the first one is made. */
    inviteKey: text(),
    pinned: boolean().notNull().default(false),
    /** What the others publish in the team comes into the own album. */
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

/** Who was removed from a group: invitations let them in no more. */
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
    /** One of `messageTypes`. */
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

/** What somebody sent to many at once, to be sent again. */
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
