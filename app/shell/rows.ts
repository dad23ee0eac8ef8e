import { h, type Component } from 'vue'
import type { RefusalData } from '@contract/reply'
import type { Query } from './stack'

/**
 * How a field of a query is read: what was given, and what an address has made text of. Undefined
 * means that it is no such thing.
 */
export type Kind<T = unknown> = (value: unknown) => T | undefined
/** One that may be missing. */
export type Maybe<T = unknown> = Kind<T> & { maybe: true }
export type Kinds = Record<string, Kind>

export const text: Kind<string> = (value) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : undefined
export const number: Kind<number> = (value) =>
  text(value)?.trim() && Number.isFinite(Number(value)) ? Number(value) : undefined
export const oneOf =
  <const T extends string | number>(...values: T[]): Kind<T> =>
  (value) =>
    values.find((one) => String(one) === String(value))
/** One of these words. Links from elsewhere have their codes, `{ bought: '1', sold: '2' }`. */
export const word =
  <const Word extends string>(codes: Readonly<Record<Word, string | number>>): Kind<Word> =>
  (value) =>
    (Object.keys(codes) as Word[]).find(
      (one) => one === value || String(codes[one]) === String(value),
    )
/** An address makes text of it. */
export const yesNo: Kind<boolean> = (value) =>
  [true, false].find((one) => String(one) === String(value))
/** Records never stand in an address. */
export const record =
  <T extends object>(): Kind<T> =>
  (value) =>
    value instanceof Object ? (value as T) : undefined
/**
 * One whose fields are words. A tab that stood open while the app became a newer one has it with the
 * wire's codes.
 */
export const recordInWords =
  <T extends object>(tables: {
    readonly [Field in keyof T]?: Readonly<Record<string, string | number>>
  }): Kind<T> =>
  (value) => {
    if (!(value instanceof Object)) return undefined
    const read = { ...value } as Record<string, unknown>
    for (const [field, codes] of Object.entries(tables))
      read[field] = word(codes as Record<string, string | number>)(read[field])
    return read as T
  }
export const maybe = <T>(kind: Kind<T>): Maybe<T> =>
  Object.assign((value: unknown) => kind(value), { maybe: true } as const)

/** The query as a screen gets it; nothing when a field that it needs is missing. */
export function readQuery(kinds: Kinds = {}, given: Query): Query | undefined {
  const query: Query = {}
  for (const [name, kind] of Object.entries(kinds)) {
    const value = kind(given[name])
    if (value !== undefined) query[name] = value
    if (!('maybe' in kind) && (value === undefined || value === '')) return undefined
  }
  return query
}

export interface Answers<T> {
  /** Only its type counts. */
  of?: T
}
/** Says what a picker answers to the screen that opened it. */
export const answers = <T>(): Answers<T> => ({})

export type PropertiesOf<C> = C extends new (...args: never[]) => { $props: infer P } ? P : never

/** A component with its properties: the code of one path among several that show it. */
export async function shown<C extends Component>(
  code: Promise<{ default: C }>,
  properties: PropertiesOf<C>,
): Promise<{ default: Component }> {
  const { default: component } = await code
  return { default: () => h(component, properties as object) }
}

export type BarIconName =
  'help' | 'invite' | 'more' | 'scan' | 'search' | 'settings' | 'share' | 'tutorial'

export interface BarButton {
  text?: string
  icon?: BarIconName
  side?: 'left' | 'right'
  /** Ends what one came for, as 保存 does: a filled button, pale as long as nothing was changed. */
  finishes?: true
  hidden?: true
}

/** The skeleton that stands there before the screen does. */
export type ScreenShape =
  | 'chat'
  | 'chips'
  | 'film'
  | 'form'
  | 'grid'
  | 'lines'
  | 'order'
  | 'orders'
  | 'people'
  | 'posts'
  | 'product'
  | 'products'

export interface RouteRow {
  /** The screen's code, unless it is `builtIn`. */
  screen?: () => Promise<{ default: Component }>
  /** Comes with the app's first code. Its query may hold nothing but text. */
  builtIn?: true
  /** The fields that the screen is opened with. */
  query?: Kinds
  /** The answer for the screen below. */
  answers?: Answers<unknown>
  /** The kind of notice whose tap opens it. */
  notice?: number
  /** A refusal that carries this leads here, with it as `id`; `button` asks first. */
  refusal?: { of: keyof RefusalData; button?: string }
  title?: string
  /** Shown in grey while its code and its first reading are on their way; text in cards by default. */
  shape?: ScreenShape
  bar?: 'standard' | 'custom' | 'transparent'
  buttons?: BarButton[]
  search?: { placeholder: string; align: 'left' | 'centre' }
  pullDown?: true
  noRebound?: true
  noKeyboardBar?: true
  noBackArrow?: true
}

export interface PopupRow {
  /** Its properties are what it is asked, its event `answer` is what it answers. */
  screen: () => Promise<{ default: Component }>
  at: 'bottom' | 'centre'
  width: string
  height: string | ((question: any) => string)
  transparent?: true
}

/** Popup windows are measured in 750ths of the phone's width. */
export const ofFrame = (units: number) => `calc(var(--frame) * ${units} / 750)`

/** A height above the phone's own edge. */
export const fromBottom = (units: number) => ({
  at: 'bottom' as const,
  width: '100%',
  height: `calc(${ofFrame(units)} + var(--safe-bottom))`,
})
