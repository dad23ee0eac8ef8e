import { sql } from 'drizzle-orm'
import { account } from '../../db/schema'

/** A kind of `contract/rules/account.ts`, for questions to the database; in the words of its index. */
export const isStaffAccount = sql`${account.sysLevel} = '88'`
