import type { PublicProps } from 'vue'
import type { Answers, Kind, Maybe, PropertiesOf } from './rows'

/** The rows of all subjects; `areas/routes.ts` declares them. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Table {}

type Rows = Table extends { rows: infer AllRows } ? AllRows : never
export type ScreenPath = keyof Rows & string

type Value<K> = K extends Kind<infer T> ? T : never
type Read<K> = { [N in keyof K as K[N] extends Maybe ? never : N]: Value<K[N]> } & {
  [N in keyof K as K[N] extends Maybe ? N : never]?: Value<K[N]>
}

/** The query of the screen at this path; of several paths, that of one of them. */
export type QueryOf<P extends ScreenPath> = P extends P
  ? Rows[P] extends { query: infer K }
    ? Read<K>
    : object
  : never

/** A query that suits all of several paths, of which one is chosen. */
type QueryFor<P extends ScreenPath> = (P extends P ? (query: QueryOf<P>) => void : never) extends (
  query: infer Q,
) => void
  ? Q
  : never

/** The query that must, may or can't be given to open this path. */
export type Opening<P extends ScreenPath> = [keyof QueryFor<P>] extends [never]
  ? []
  : object extends QueryFor<P>
    ? [query?: QueryFor<P>]
    : [query: QueryFor<P>]

/** The paths that need no query. */
export type PlainPath = {
  [P in ScreenPath]: object extends QueryOf<P> ? P : never
}[ScreenPath]

/** The answer of the picker at this path. */
export type AnswerOf<P extends ScreenPath> = Rows[P] extends { answers: Answers<infer T> }
  ? T
  : never

type Windows = Table extends { windows: infer AllWindows } ? AllWindows : never
export type WindowPath = keyof Windows & string

type WindowProperties<P extends WindowPath> = Windows[P] extends {
  screen: () => Promise<{ default: infer C }>
}
  ? PropertiesOf<C>
  : never

/** The popup window at this path is asked by the properties of its component … */
export type WindowQuestion<P extends WindowPath> = Omit<
  WindowProperties<P>,
  keyof PublicProps | 'onAnswer' | 'onClose'
>
/** … and answers by its event `answer`. */
export type WindowAnswer<P extends WindowPath> =
  WindowProperties<P> extends { onAnswer?: (answer: infer A) => unknown } ? A : undefined
