import { networkInterfaces } from 'node:os'
import { seedIfNew } from './demo'
import { deskPassword } from './outside/desk/password'
import { settings } from './settings'
import { startServer } from './start'

const server = await startServer().catch((error: NodeJS.ErrnoException) => {
  const inUse = `端口 ${settings.port} 已被占用。\nPort ${settings.port} is in use. Choose another one with PORT.`
  console.error(error.code === 'EADDRINUSE' ? inUse : error.message)
  process.exit(1)
})

console.log(`Velvora: http://localhost:${server.port}`)
if (settings.host === '0.0.0.0')
  for (const entry of Object.values(networkInterfaces()).flat())
    if (entry?.family === 'IPv4' && !entry.internal)
      console.log(`手机 / phone: http://${entry.address}:${server.port}`)
console.log(
  `运营台 / operator desk: http://localhost:${server.port}/desk  密码 / password: ${deskPassword()}`,
)
await seedIfNew(server.connection.db)

let stopping = false
for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, async () => {
    if (stopping) process.exit(1)
    stopping = true
    await server.stop()
    process.exit(0)
  })
