import type { Fields } from './fields'
import type { Right } from './rules/account'

export type Verb = 'get' | 'post' | 'postJson'

export interface Operation<
  V extends Verb = Verb,
  F extends Fields = Fields,
  A = unknown,
  O extends boolean = boolean,
  N extends string = string,
> {
  verb: V
  fields: F
  /** Only a type: what `data` of the reply holds. */
  answer?: A
  options: OperationOptions<O, N>
}

export interface OperationOptions<O extends boolean = boolean, N extends string = string, A = any> {
  /** Anybody may call it, also without a token. */
  open?: boolean
  /** One of these rights is needed. A caller who has none is refused in the words of the first. */
  right?: Right | Right[]
  /**
   * So often in an hour may one address, and one caller, ask for it: for what tells strangers
   * something, or costs the server, when it is asked by the thousand.
   */
  hourly?: number
  /** A `get` that writes runs in a transaction, as every post does. */
  writes?: boolean
  /** A post that only reads needs no transaction; one that hashes a password opens its own. */
  reads?: boolean
  /** May come past the request service, with nothing but the token. */
  unsigned?: boolean
  /**
   * Makes something new, or deletes what can't be deleted twice: a wish that comes again, its answer was
   * lost, hears that answer.
   */
  once?: O
  /**
   * Saves a form that was filled by this reading, of the same family where it names none: one that is
   * older than its record is refused. Where only one of the fields is a form, the reading stands by it.
   */
  edits?: string | Record<string, string>
  /** Of a reading that fills a form: names of what moves all the time, and what the form doesn't put back. */
  moving?: readonly string[]
  /** The same the other way round: what the form puts back, where the rest has no names of its own. */
  fills?(answer: A): object
  /**
   * Takes away what these operations make: afterwards the caller may wish for the same anew. One of
   * another family bears that one's name: "shopCarApi/insertShopCar".
   */
  forgets?: N | readonly N[]
  /** Answers a spreadsheet in place of the envelope. */
  sheet?: boolean
}

/** A spreadsheet to download: its file name and its rows, the heads first. */
export interface Sheet {
  name: string
  rows: (string | number)[][]
  /** The saved files of an app tell purchases from sales by this ending; to everybody else both are one. */
  ending?: 'xlsx' | 'XLSX'
}

/** People as a form puts them back, in whatever order they stood there. */
export const userIdsOf = (people: { userId: string }[]) => people.map(({ userId }) => userId).sort()

export interface Answer<A> {
  answer?: A
}

/** Names the type of `data` in the reply. */
export const answers = <A>(): Answer<A> => ({})

const operation =
  <V extends Verb>(verb: V) =>
  <F extends Fields, A = null, O extends boolean = false, N extends string = never>(
    fields: F,
    _answer?: Answer<A>,
    options: OperationOptions<O, N, A> = {},
  ): Operation<V, F, A, O, N> => ({ verb, fields, options })

/** Fields travel in the query string. */
export const get = operation('get')
/** Fields travel as a form in the body. */
export const post = operation('post')
/** Fields travel as a JSON body. */
export const postJson = operation('postJson')

/** A spreadsheet, fetched by `downloadExport`; one without rows below its heads isn't sent. */
export const sheet = <F extends Fields>(fields: F, options: OperationOptions<false, never> = {}) =>
  get(fields, answers<Sheet>(), { ...options, sheet: true })

export type Family = Record<string, Operation<any, any, any, any, any>>
