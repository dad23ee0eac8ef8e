import { createHash } from 'node:crypto'
import { gzipSync } from 'node:zlib'
import { Hono, type Context as Http } from 'hono'
import { me, mine } from '@contract/fields'
import type { Operation, Sheet, Verb } from '@contract/operation'
import { replyCodes } from '@contract/reply'
import { refusalOf } from '@contract/rules/account'
import { now } from '../clock'
import type { Caller, Context } from '../context'
import type { Connection, Db } from '../db/connection'
import { forgetWishes, once } from '../db/once'
import { takeTurns, transaction } from '../db/transaction'
import { countTry } from '../domain/accounts/tries'
import { families } from '../families'
import { announce } from '../frames'
import { logError } from '../log'
import { nameFiles } from '../media/uploads'
import { Refusal, refuse, refuseAsOvertaken } from '../refusal'
import { callerOf, nobody } from '../sessions'
import { clientAddress, isFromOutside } from './address'
import { fieldsOf, longestOfStranger, parsable, textOf } from './form'
import { rememberMember } from './member'
import { sightAddress, agree, formIn, keepSight, keptSights, sightOf, type Form } from './sights'
import { settings } from '../settings'
import { workbook } from '../spreadsheet/write'

type Handler = (fields: any, context: Context) => Promise<unknown>

interface Answered {
  operation: Operation
  handle: Handler
  /** The reading that fills its form, by family and name, and the field that is the form; "": all. */
  edits: { reading: string; field: string } | undefined
  /** The operations whose wishes it forgets, by family and name. */
  forgets: string[]
}

/** All that the app can ask, by family and name. */
export const operations = new Map<string, Answered>()
for (const [name, parts] of Object.entries(families))
  for (const { family, handlers } of parts)
    for (const [key, operation] of Object.entries(family)) {
      const path = `${name}/${key}`
      if (operations.has(path)) throw new Error(`${path} is answered twice`)
      const { forgets = [], edits } = operation.options
      const [form] = Object.entries(typeof edits === 'string' ? { '': edits } : (edits ?? {}))
      const named = (other: string) => (other.includes('/') ? other : `${name}/${other}`)
      operations.set(path, {
        operation,
        handle: handlers[key]!,
        edits: form && { reading: named(form[1]), field: form[0] },
        forgets: [forgets].flat().map(named),
      })
    }

const fillForms = new Set(
  [...operations.values()].flatMap(({ edits }) => (edits ? [edits.reading] : [])),
)
for (const reading of fillForms)
  if (!operations.has(reading)) throw new Error(`${reading} fills a form, and isn't there`)

const signed = (time: string, sign: string) =>
  createHash('md5')
    .update(settings.signPrefix + time)
    .digest('hex') === sign.toLowerCase()

/**
 * Checks and converts the fields. One that is `me` or `mine` must name the caller, and the caller must
 * have the right to this at all, before anything else is looked at.
 */
function received(
  { fields, options: { right } }: Operation,
  sent: Record<string, unknown>,
  caller: Caller,
) {
  const values: Record<string, unknown> = {}
  for (const [name, field] of Object.entries(fields)) {
    if (field !== me && field !== mine) continue
    const named = field.safeParse(sent[name]).data
    const allowed = ['', '-1', caller.userId, ...(field === mine ? [caller.shopId] : [])]
    if (!allowed.includes(named)) refuse('您没有权限进行此操作')
    values[name] = named && named !== '-1' ? named : caller.userId
  }
  const refusal = right && refusalOf(caller.kind, ...[right].flat())
  if (refusal) refuse(refusal)
  for (const [name, field] of Object.entries(fields)) {
    if (name in values) continue
    const result = field.safeParse(sent[name])
    if (!result.success) return refuse(result.error.issues[0]!.message)
    values[name] = result.data
  }
  return values
}

/** In JSON: a shop's whole ranking has an id for each of its products. */
const mostValues = 100_000

/** The database keeps no zero character and no half of an emoji. */
const storable = (_: string, value: unknown) =>
  typeof value === 'string'
    ? value.replaceAll('\0', '').replaceAll(/\p{Surrogate}/gu, '\ufffd')
    : value

async function sentBy({ userId }: Caller, c: Http, verb: Verb) {
  const sent: Record<string, unknown> = { ...c.req.query() }
  const longest = userId ? 2 * 1024 * 1024 : longestOfStranger
  const text = verb === 'get' ? '' : await textOf(c.env.incoming, longest)
  if (verb === 'post' && c.req.header('content-type')?.includes('urlencoded'))
    Object.assign(sent, fieldsOf(text))
  for (const name of Object.keys(sent)) sent[name] = storable(name, sent[name])
  if (verb !== 'postJson') return sent
  try {
    const body = JSON.parse(parsable(text, /[,[{]/, mostValues), storable)
    return Object.assign(sent, Array.isArray(body) ? { list: body } : body)
  } catch {
    return refuse('请求内容有误，请重试')
  }
}

const isWriting = ({ verb, options }: Operation) =>
  verb === 'get' ? options.writes : !options.reads

/** By address only where that says something: behind one of the own network everybody may stand. */
async function countAsked(db: Db, path: string, { userId }: Caller, from: string, most: number) {
  for (const who of [userId, isFromOutside(from) && from])
    if (who)
      await countTry(db, `${path} ${who}`, { most, minutes: 60, said: '操作过于频繁，请稍后再试' })
}

/** What the reading that filled a form says now. */
async function sightNow({ reading, asked }: Form, context: Context) {
  const { operation, handle } = operations.get(reading)!
  return sightOf(operation, await handle(received(operation, asked, context.caller), context))
}

/** A form that is older than its record would undo what others have saved since. */
async function refuseOld(form: Form, context: Context) {
  const { db, caller } = context
  const { fields } = operations.get(form.reading)!.operation
  const named = Object.entries(form.asked).filter(([name]) => ![me, mine].includes(fields[name]))
  // Of two who save at once the second one looks after the first has written.
  await takeTurns(db, [form.reading, ...(named.length ? named : [caller.shopId])].join(' '))
  const said = await sightNow(form, context)
  const known = [form.sight, ...(await keptSights(db, caller.userId, form.lost))]
  if (!known.some((sight) => agree(sight, said))) refuseAsOvertaken()
}

export function api(connection: Connection) {
  const app = new Hono()
  // A newer form of an operation is named "v2/…".
  app.all('/:family/:operation{.+}', async (c) => {
    // Phones whose own clock is wrong go by this one.
    c.header('Date', now().toUTCString())
    const path = `${c.req.param('family')}/${c.req.param('operation')}`
    const entry = operations.get(path)
    if (!entry) return c.json({ code: '0000404', msg: '该功能暂未开放', data: null })
    const { operation, handle, edits, forgets } = entry
    if (c.req.method !== (operation.verb === 'get' ? 'GET' : 'POST'))
      return c.json({ code: '0000405', msg: '请求方式有误', data: null }, 405)

    const from = clientAddress(c)
    const afterwards: (() => unknown)[] = []
    /** What the forms of the screen know from now on. */
    let seen = ''
    const run = async (db: Db, caller: Caller, sent: Record<string, unknown>) => {
      const frames: [string, object][] = []
      afterwards.length = 0
      const context: Context = {
        db,
        caller,
        device: c.req.header('user-agent') ?? '',
        from,
        later: (work) => afterwards.push(work),
        tell: (userId, frame) => frames.push([userId, frame]),
      }
      const requestId = String(sent.requestId ?? '').slice(0, 40)
      const isForm = edits && requestId && (!edits.field || edits.field in sent)
      const form = isForm && formIn(c.req.header('Seen') ?? '', edits.reading, sent)
      const work = async () => {
        const fields = received(operation, sent, caller)
        if (isWriting(operation)) await nameFiles(db, caller.userId, fields)
        if (form) await refuseOld(form, context)
        const data = await handle(fields, context)
        if (form) await keepSight(db, caller.userId, requestId, await sightNow(form, context))
        if (forgets.length) await forgetWishes(db, caller.userId, forgets)
        return data
      }
      const data =
        operation.options.once || form
          ? await once(db, caller.userId, requestId, work, path)
          : await work()
      const [sight] = form ? await keptSights(db, caller.userId, [requestId]) : []
      if (form && sight) seen = `${sightAddress(form)} ${sight}`
      for (const [userId, frame] of frames) await announce(db, userId, frame)
      return data
    }

    try {
      const { sheet, unsigned } = operation.options
      if (
        !(sheet || unsigned) &&
        !signed(c.req.header('publicKey') ?? '', c.req.header('sign') ?? '')
      )
        refuse('请求签名有误，请更新应用')
      const token = c.req.header('token') ?? ''
      const caller =
        operation.options.open && !token
          ? nobody
          : await callerOf(connection.db, token, from).catch((error) => {
              if (operation.options.open && error instanceof Refusal) return nobody
              throw error
            })
      if (caller.userId) rememberMember(c, caller)
      const { hourly } = operation.options
      if (hourly) await countAsked(connection.db, c.req.path, caller, from, hourly)
      const sent = await sentBy(caller, c, operation.verb)
      const data = isWriting(operation)
        ? await transaction(connection.db, (db) => run(db, caller, sent))
        : await run(connection.db, caller, sent)
      for (const work of afterwards) runLater(work)
      if (operation.options.sheet) return await sheetFile(c, data as Sheet)
      if (fillForms.has(path))
        seen = `${path}${new URL(c.req.url).search} ${sightOf(operation, data)}`
      if (seen) c.header('Seen', seen)
      return done(c, data)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      // A download takes whatever comes with status 200 for the file.
      if (operation.options.sheet) return c.text(error.message, 403)
      return c.json({ code: error.code, msg: error.message, data: error.data })
    }
  })
  return app
}

/** Compressed at once: for a reply of this size a stream costs ten times as much. */
function done(c: Http, data: unknown) {
  const text = JSON.stringify({ code: replyCodes.done, msg: '操作成功', data: data ?? null })
  const type = { 'Content-Type': 'application/json', Vary: 'Accept-Encoding' }
  if (text.length < 1000 || !c.req.header('accept-encoding')?.includes('gzip'))
    return c.body(text, 200, type)
  return c.body(gzipSync(text), 200, { ...type, 'Content-Encoding': 'gzip' })
}

async function sheetFile(c: Http, { name, rows, ending = 'xlsx' }: Sheet) {
  if (rows.length < 2) return c.text('没有数据', 404)
  return c.body(await workbook(rows), 200, {
    'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(name)}.${ending}`,
  })
}

function runLater(work: () => unknown) {
  Promise.resolve()
    .then(work)
    .catch((error) => logError('after a reply', error))
}
