import { networkInterfaces } from 'node:os'
import { seedIfNew } from './demo'
import { logError } from './log'
import { deskPassword } from './outside/desk/password'
import { settings } from './settings'
import { startServer } from './start'
import { startTrouble } from './startTrouble'

async function start() {
  const server = await startServer()
  const port = settings.shownPort || server.port
  console.log(`Velvora: http://localhost:${port}`)
  if (settings.host === '0.0.0.0')
    for (const entry of Object.values(networkInterfaces()).flat())
      if (entry?.family === 'IPv4' && !entry.internal)
        console.log(`手机 / phone: http://${entry.address}:${port}`)
  await seedIfNew(server.connection.db)
  console.log(
    `运营台 / operator desk: http://localhost:${port}/desk  密码 / password: ${deskPassword()}`,
  )
  return server
}

const server = await start().catch((error) => {
  console.error(startTrouble(error))
  process.exit(1)
})

// One request's mistake must not end everybody else's.
process.on('unhandledRejection', (error) => logError('unhandled', error))

// One Ctrl+C comes twice, from the terminal and from npm; only a later one is impatience.
let stopping = 0
for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, async () => {
    if (stopping && Date.now() - stopping > 1000) process.exit(1)
    if (stopping) return
    stopping = Date.now()
    await server.stop()
    process.exit(0)
  })
