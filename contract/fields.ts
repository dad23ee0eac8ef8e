import { z } from 'zod'
import { barePhone, isMobile } from './rules/mobile'
import { toCents } from './rules/money'

// Where a kind has no words of its own; zod's are English.
z.config({ customError: () => '参数有误，请重试' })

/**
 * The field kinds of operations. Values arrive as text from a query string or as JSON values from
 * a body; each kind turns both into one type. Operations use only these, because the obvious
 * coercions are wrong for money and flags ("" is not 0, "0" is not true).
 */
export type Field<Out = unknown, In = unknown> = z.ZodType<Out, In>

type Scalar = string | number

const asText = z
  .union([z.string(), z.number(), z.null()])
  .transform((value) => (value === null ? '' : String(value)))

function converted<Out, In>(convert: (raw: string) => Out | undefined, msg: string) {
  return asText.transform((raw, context): Out => {
    const value = convert(raw.trim())
    if (value !== undefined) return value
    context.addIssue({ code: 'custom', message: msg })
    return z.NEVER
  }) as unknown as Field<Out, In>
}

const idPattern = /^-?[\w-]{1,40}$/

/** The id of a record or of another person. Whether the caller may touch it is the handler's question. */
export const id = converted<string, Scalar>(
  (raw) => (idPattern.test(raw) ? raw : undefined),
  '参数有误，请重试',
)

/**
 * The caller's own id. The server fills it in from the token, so the app never sends it; one that is
 * sent all the same is compared with the token's account before any handler runs.
 */
export const me = z
  .union([z.string(), z.number(), z.null()])
  .optional()
  .transform((value) => (value == null ? '' : String(value))) as Field<string, undefined>

/** As `me`, but staff may also name the company that they act for. Handlers read `caller.shopId`. */
export const mine = me.clone() as typeof me

/** Text up to `max` characters; a missing one is "". Line breaks and any other character are kept. */
export const text = (max = 200) =>
  z
    .union([z.string(), z.number(), z.null()])
    .optional()
    .transform((value) => (value == null ? '' : String(value)))
    // An emoji is one character to who types it.
    .refine(
      (value) => value.length <= max || [...value].length <= max,
      `内容不能超过${max}个字`,
    ) as Field<string, Scalar | null | undefined>

/** A mobile number. */
export const mobile = converted<string, Scalar>(
  (raw) => (isMobile(raw) ? raw : undefined),
  '请输入正确的手机号',
)

/** Text that must hold something besides blanks. */
export const needed = (max: number, msg: string) =>
  text(max).refine((value) => value.trim() !== '', msg) as Field<string, Scalar>

/** A phone as somebody writes it; landlines too. */
export const phone = <In>(field: Field<string, In>) =>
  field.transform(barePhone) as Field<string, In>

/** A number as couriers print it, in groups: what is pasted or typed with blanks is stored without. */
export const unspaced = (max: number) =>
  text(max).transform((value) => value.replace(/\s/g, '')) as Field<
    string,
    Scalar | null | undefined
  >

/** A whole number. */
export const int = (min = 0, max = 1_000_000_000) =>
  converted<number, Scalar>((raw) => {
    if (!/^-?\d{1,15}$/.test(raw)) return undefined
    const value = Number(raw)
    return value >= min && value <= max ? value : undefined
  }, '请输入正确的数字')

/** A longitude or latitude. */
export const degrees = converted<number, Scalar>(
  (raw) =>
    /^-?\d{1,3}(\.\d+)?$/.test(raw) && Math.abs(Number(raw)) <= 180 ? Number(raw) : undefined,
  '请选择地址',
)

/** An amount in yuan of at most two decimals, at least 0; whole cents inside. */
export const money = converted<number, Scalar>(
  (raw) => (/^\d{0,10}(\.\d{0,2}0*)?$/.test(raw) ? toCents(raw) : undefined),
  '请输入正确的金额',
)

/** An amount in a form that may be missing: 0 says that it was taken out, and "" does too. */
export const price = converted<number, Scalar>((raw) => {
  if (raw === '') return 0
  return money.safeParse(raw).data
}, '请输入正确的金额')

/** Yes or no, in every spelling in which it travels. */
export const flag = z
  .union([z.boolean(), z.string(), z.number(), z.null()])
  .optional()
  .transform(
    (value) => !['', '0', 'false', 'null', 'undefined'].includes(String(value ?? '')),
  ) as Field<boolean, boolean | Scalar | null | undefined>

/** One of a few codes; numbers and texts are the same code. */
export const oneOf = <const T extends string>(...codes: T[]) =>
  converted<T, T | number>((raw) => codes.find((code) => code === raw), '参数有误，请重试')

/** Comma-joined texts or a JSON list. Empty entries are left out. */
export const texts = (max = 500) =>
  z
    .union([z.string(), z.number(), z.array(z.union([z.string(), z.number()])), z.null()])
    .optional()
    .transform((value) => {
      const parts = Array.isArray(value) ? value.map(String) : String(value ?? '').split(',')
      return parts.map((part) => part.trim()).filter(Boolean)
    })
    .refine((parts) => parts.length <= max, `一次最多${max}项`) as Field<
    string[],
    string | number | (string | number)[] | null | undefined
  >

/** Behind it may stand how it is shown, or when it was saved. */
const stored =
  /^\/(media|static)\/[\w/-]{1,120}\.\w{3,4}(\?(x-oss-process=[\w,/]{1,80}|t=\d{1,15}))?$/
const wechatHead = /^https?:\/\/(thirdwx|wx)\.qlogo\.cn\/[\w./-]{1,400}$/
const isKnown = (address: string) => stored.test(address) || wechatHead.test(address)
const notKnown = '请重新上传图片'

/**
 * The address of a picture or film that lies on this server, or of a head at WeChat: any other server
 * would learn who looks. The page's own rules say the same. Without `msg` it may be missing.
 */
export const picture = (msg = '') =>
  text(500)
    .refine((value) => !msg || value !== '', msg)
    .refine((value) => !value || isKnown(value), notKnown)
    .transform((value) => value.replace(/^http:/, 'https:')) as Field<
    string,
    Scalar | null | undefined
  >
export const pictures = (max: number) =>
  texts(max).refine((list) => list.every(isKnown), notKnown) as ReturnType<typeof texts>

/**
 * The address of a paper that only few may see, as it was uploaded or shown; kept is what stays of it.
 * The demo's papers are examples, which everybody may see.
 */
export const paper = (msg = '') =>
  text(500)
    .refine((value) => !msg || value !== '', msg)
    .transform((value) => value.replace(/\?.*/, ''))
    .refine(
      (value) => !value || /^\/(papers|media\/demo)\/[\w-]{1,80}\.\w{3,4}$/.test(value),
      notKnown,
    ) as unknown as Field<string, Scalar | null | undefined>

/** Comma-joined ids or a JSON list of them. */
export const ids = (max = 500) =>
  texts(max).refine(
    (parts) => parts.every((part) => idPattern.test(part)),
    '参数有误，请重试',
  ) as Field<string[], string | number | (string | number)[] | null | undefined>

/** A day, "2027-01-31", or a moment, "2027-01-31 08:00:00", as China's clocks show it. */
export const time = converted<string, string>(
  (raw) =>
    /^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/.test(raw) &&
    !Number.isNaN(Date.parse(raw.replace(' ', 'T')))
      ? raw
      : undefined,
  '请选择正确的时间',
)

/** Only a field of its own is compared with the caller; elsewhere nobody would check it. */
function inner<F extends Field<any, any>>(field: F): F {
  if ([me, mine].includes(field)) throw new Error('`me` and `mine` stand alone, and may be missing')
  return field
}

/** A field that may be missing; for numbers, ids, codes and times an empty text is missing too. */
export const optional = <Out, In>(field: Field<Out, In>) => {
  inner(field)
  return z
    .unknown()
    .optional()
    .transform((raw, context): Out | undefined => {
      if (raw === undefined || raw === null) return undefined
      const result = field.safeParse(raw)
      if (result.success) return result.data
      if (raw === '') return undefined
      context.addIssue({
        code: 'custom',
        message: result.error.issues[0]?.message ?? '参数有误，请重试',
      })
      return z.NEVER
    }) as unknown as Field<Out | undefined, In | '' | null | undefined>
}

/** A list of records or values in a JSON body. */
export const list = <Out, In>(item: Field<Out, In>, max = 500) =>
  z.array(inner(item)).max(max, `一次最多${max}项`) as unknown as Field<Out[], In[]>

/** A record in a JSON body. Fields that it doesn't name are dropped. */
export const record = <F extends Fields>(fields: F) => {
  Object.values(fields).forEach(inner)
  return z.object(fields) as unknown as Field<Received<F>, Sent<F>>
}

/** Page size and page number from 1, as every list takes them. */
export const paging = {
  limit: optional(int(1, 1000)),
  offset: optional(int(1, 1_000_000)),
}

/** The same for a list whose rows leave it while it is read: `after` is the id of the last one there. */
export const scrolling = { ...paging, after: optional(id) }

/** The days that a list is asked for, each as its first or its last second; all without them. */
export const ofDays = { startTime: optional(time), endTime: optional(time) }

/**
 * Of an editor that several people may have open: the `version` with which it opened the record, and a
 * name for this one editing, under which it is saved however often it arrives.
 */
export const sharedEditing = { version: optional(text(40)), draftId: optional(id) }

export type Fields = Record<string, Field<any, any>>

type OutOf<F> = F extends z.ZodType<infer Out, any> ? Out : never
type InOf<F> = F extends z.ZodType<any, infer In> ? In : never
type MayMiss<F extends Fields> = {
  [K in keyof F]: undefined extends InOf<F[K]> ? K : never
}[keyof F]

/** The fields as a handler receives them. */
export type Received<F extends Fields> = { [K in keyof F]: OutOf<F[K]> }
export type SharedEditing = Received<typeof sharedEditing>
/** The fields as the app sends them. */
export type Sent<F extends Fields> = { [K in Exclude<keyof F, MayMiss<F>>]: InOf<F[K]> } & {
  [K in MayMiss<F>]?: InOf<F[K]>
}
