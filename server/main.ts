import { networkInterfaces } from 'node:os'
import { seedIfNew } from './demo'
import { logError } from './log'
import { deskPassword } from './outside/desk/password'
import { settings } from './settings'
import { startServer } from './start'
import { startTrouble } from './startTrouble'

async function start() {
  const server = await startServer()
  console.log(`Velvora: http://localhost:${server.port}`)
  if (settings.host === '0.0.0.0')
    for (const entry of Object.values(networkInterfaces()).flat())
      if (entry?.family === 'IPv4' && !entry.internal)
        console.log(`手机 / phone: http://${entry.address}:${server.port}`)
  await seedIfNew(server.connection.db)
  console.log(
    `运营台 / operator desk: http://localhost:${server.port}/desk  密码 / password: ${deskPassword()}`,
  )
  return server
}

const server = await start().catch((error) => {
  console.error(startTrouble(error))
  process.exit(1)
})

// One request's mistake must not end everybody else's.
process.on('unhandledRejection', (error) => logError('unhandled', error))

let stopping = false
for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, async () => {
    if (stopping) process.exit(1)
    stopping = true
    await server.stop()
    process.exit(0)
  })
