import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { serve } from '@hono/node-server'
import { Hono } from 'hono'
import { HTTPException } from 'hono/http-exception'
import { connect } from './db/connection'
import { startChat } from './domain/chat/live'
import { visitorsToday } from './domain/storefront/visits'
import { refusePlayMoney } from './domain/wallet/payments'
import { refuseWrongSettings } from './environment'
import { serveFrames } from './frames'
import { api } from './http/api'
import { app } from './http/app'
import { health } from './http/health'
import { media, papers } from './http/media'
import { stockSheets } from './http/stockSheets'
import { uploads, uploadsComing } from './http/uploads'
import { startJobs } from './jobs'
import { isFull, logError } from './log'
import { outside } from './outside'
import { connectAll } from './providers'
import { startPush } from './push/push'
import { Refusal } from './refusal'
import { settings } from './settings'
import { takeovers } from './takeovers'

export async function startServer() {
  refuseWrongSettings()
  // Those of services can be wrong, too, and are read before anybody is served.
  connectAll()
  const connection = await connect(takeovers)
  await refusePlayMoney(connection.db)
  const site = new Hono()
  site.use(async (c, next) => {
    if (settings.publicUrl.startsWith('https:'))
      c.header('Strict-Transport-Security', 'max-age=31536000')
    await next()
  })
  site.use('/api/*', async (c, next) => {
    c.header('Cache-Control', 'no-store')
    c.header('X-Content-Type-Options', 'nosniff')
    await next()
  })
  site.route('/', health(connection))
  site.route('/', outside(connection))
  site.route('/', stockSheets(connection))
  site.route('/api', api(connection))
  site.route('/media', media)
  site.route('/papers', papers(connection))
  site.route('/', uploads(connection))
  if (settings.testMode) {
    const { testing } = await import('./testing')
    site.route('/test', testing(connection))
  }
  site.route('/', app)
  site.onError((error, c) => {
    if (error instanceof HTTPException) return error.getResponse()
    // Beside the operations only one thing is refused: more costly work than there is room for.
    if (error instanceof Refusal)
      return c.json({ code: error.code, msg: error.message, data: null }, 503)
    // Never the address with its query: it may hold a password or a code.
    logError(`${c.req.method} ${c.req.path}`, error)
    if (isFull(error))
      return c.json({ code: '0000503', msg: '服务器磁盘已满，暂时无法保存', data: null }, 503)
    return c.json({ code: '0000500', msg: '服务器开小差了，请稍后再试', data: null }, 500)
  })

  const server = await new Promise<Server>((ready, fail) => {
    const started = serve(
      {
        fetch: site.fetch,
        port: settings.port,
        hostname: settings.host,
        // Reads carry their fields in the address, lists of ids too.
        serverOptions: { maxHeaderSize: 64 * 1024 },
      },
      () => ready(started as Server),
    )
    started.once('error', fail)
  }).catch(async (error) => {
    await connection.close()
    throw error
  })
  const stopChat = await startChat(connection)
  const stopFrames = await serveFrames(connection, server, visitorsToday)
  const stopJobs = startJobs(connection.db)
  const stopPush = await startPush(connection.db)

  return {
    connection,
    port: (server.address() as AddressInfo).port,
    async stop() {
      // Phones come back at once, and must find the port closed.
      const closed = new Promise((done) => server.close(done))
      stopFrames()
      // Requests that are being answered may end; waiting connections hold nothing.
      const idle = setInterval(() => server.closeIdleConnections(), 50)
      const asked = Date.now()
      const late = setInterval(() => {
        const patience = uploadsComing() ? 60_000 : 3000
        if (Date.now() - asked > patience) server.closeAllConnections()
        // A phone may have been on its way.
        stopFrames()
      }, 250)
      await stopJobs()
      await closed
      await stopChat()
      stopPush()
      clearInterval(idle)
      clearInterval(late)
      await connection.close()
    },
  }
}
