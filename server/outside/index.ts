import { Hono } from 'hono'
import type { Connection } from '../db/connection'

/** Pages that stand for the world outside the app. */
export function outside(_connection: Connection) {
  return new Hono()
}
