import { createHash } from 'node:crypto'
import { and, eq, inArray } from 'drizzle-orm'
import type { Operation } from '@contract/operation'
import { now } from '../clock'
import type { Db } from '../db/connection'
import { answeredRequest } from '../db/schema'

const mark = (text: string, length: number) =>
  createHash('md5').update(text).digest('base64url').slice(0, length)

/**
 * What a reading says, so short that the form which it fills can carry it along: each name in it, with
 * a mark of its values. What moves all the time isn’t looked at.
 */
export function sightOf({ options: { moving = [], fills } }: Operation, data: unknown) {
  const values = new Map<string, string>()
  const note = (name: string, text: string) => values.set(name, `${values.get(name) ?? ''}${text},`)
  function look(name: string, value: unknown) {
    if (moving.includes(name) || value === undefined) return
    if (typeof value !== 'object' || value === null) return note(name, JSON.stringify(value))
    // How many there are is a fact, too.
    note(name, Array.isArray(value) ? `[${value.length}]` : '{}')
    for (const [key, part] of Object.entries(value)) look(Array.isArray(value) ? name : key, part)
  }
  // Dates and their like are compared as they are sent.
  look('', JSON.parse(JSON.stringify((fills && data ? fills(data) : data) ?? null)))
  return [...values].map(([name, text]) => mark(name, 3) + mark(text, 4)).join('')
}

const factsIn = (sight: string) =>
  new Map((sight.match(/.{7}/g) ?? []).map((fact) => [fact.slice(0, 3), fact.slice(3)]))

/** Whether both say the same. A name that only one has is of another version, and says nothing. */
export function agree(one: string, other: string) {
  const facts = factsIn(other)
  return [...factsIn(one)].every(([name, value]) => (facts.get(name) ?? value) === value)
}

/** A form that somebody saves, with the reading that filled it. */
export interface Form {
  reading: string
  asked: Record<string, string>
  /** What the reading said then. */
  sight: string
  /** Savings of the same form whose answers were lost: what they wrote it knows, too. */
  lost: string[]
}

export const sightAddress = ({ reading, asked }: Pick<Form, 'reading' | 'asked'>) =>
  `${reading}?${new URLSearchParams(asked)}`

/**
 * The form in the header `Seen`, which has "address sight" for each reading of the screen, and the bare
 * names of lost savings. None where no such reading was asked for the record that is saved.
 */
export function formIn(
  header: string,
  reading: string,
  sent: Record<string, unknown>,
): Form | undefined {
  const parts = header.split(',').map((part) => part.trim().split(' '))
  const lost = parts.flatMap(([name, sight]) => (name && !sight ? [name] : []))
  const forms = parts.flatMap(([address = '', sight = '']) => {
    const [path, query] = address.split('?')
    const asked = Object.fromEntries(new URLSearchParams(query))
    const isOfRecord = Object.entries(asked).every(
      ([name, value]) => !(name in sent) || String(sent[name]) === value,
    )
    return path === reading && sight && isOfRecord ? [{ reading, asked, sight, lost }] : []
  })
  return forms.at(-1)
}

const nameOf = (requestId: string) => `${requestId} seen`

/** Keeps what a saving left behind, for a form that goes on without having heard its answer. */
export const keepSight = (db: Db, userId: string, requestId: string, answer: string) =>
  db
    .insert(answeredRequest)
    .values({ userId, requestId: nameOf(requestId), answer, time: now() })
    .onConflictDoNothing()

export async function keptSights(db: Db, userId: string, requestIds: string[]) {
  if (!requestIds.length) return []
  const names = requestIds.map(nameOf)
  const rows = await db
    .select({ answer: answeredRequest.answer })
    .from(answeredRequest)
    .where(and(eq(answeredRequest.userId, userId), inArray(answeredRequest.requestId, names)))
  return rows.map(({ answer }) => answer as string)
}
