import { Hono } from 'hono'
import type { Connection } from '../db/connection'
import { settings } from '../settings'
import { wechat } from './wechat'

/** Pages that stand for the world outside the app. */
export function outside(connection: Connection) {
  const pages = new Hono()
  if (settings.standIns.wechat) pages.route('/outside/wechat', wechat(connection))
  return pages
}
