import { succeeded, type Reply } from './request'

// They stand apart because the first look reads by them too, which makes no requests.
export { inWords, type Codes, type InWords } from './codes'

/** The same reply with its data as `read` makes it. */
export const translated = <A, B>(reply: Reply<A>, read: (data: A) => B): Reply<B> =>
  succeeded(reply) ? { ...reply, data: read(reply.data) } : (reply as Reply<B>)

/** The same for the rows of a list. */
export const translatedRows = <Row, Read, Rest extends { list: Row[] }>(
  reply: Reply<Rest & { list: Row[] }>,
  read: (row: Row) => Read,
) => translated(reply, (data) => ({ ...data, list: data.list.map(read) }))
