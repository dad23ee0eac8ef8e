import { Hono } from 'hono'
import type { Connection } from '../db/connection'
import { cashier } from './cashier'
import { desk } from './desk'
import { sharing } from './sharing'

/** Pages that stand for the world outside the app. */
export const outside = (connection: Connection) =>
  new Hono()
    .route('/outside/cashier', cashier(connection))
    .route('/desk', desk(connection))
    .route('/', sharing)
