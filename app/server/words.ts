import { succeeded, type Reply } from './request'

// They stand apart because the first look reads by them too, which makes no requests.
export { inWords, type Codes, type InWords } from './codes'

/** The same reply with its data as `read` makes it. */
export const translated = <A, B>(reply: Reply<A>, read: (data: A) => B): Reply<B> =>
  succeeded(reply) ? { ...reply, data: read(reply.data) } : (reply as Reply<B>)

/** The same for the rows of a list. */
export const translatedRows = <Page extends { list: unknown[] }, Read>(
  reply: Reply<Page>,
  read: (row: Page['list'][number]) => Read,
) => translated(reply, ({ list, ...rest }) => ({ ...rest, list: list.map((row) => read(row)) }))
