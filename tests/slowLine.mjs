import { spawn } from 'node:child_process'
import { connect, createServer } from 'node:net'

/**
 * Starts the journeys' server behind a line like those of phones: what comes over a connection comes some
 * milliseconds late, and over each fourth one so late that answers overtake it.
 */
const lateness = [10, 60, 10, 300]
const port = Number(process.env.PORT)

const server = spawn(process.execPath, ['dist/server/main.js', '--empty'], {
  env: { ...process.env, PORT: '0' },
  stdio: ['ignore', 'pipe', 'inherit'],
})
for (const signal of ['SIGTERM', 'SIGINT']) process.on(signal, () => server.kill(signal))
server.on('exit', (code) => process.exit(code ?? 0))

let lines = 0
let isOpen = false
const lineTo = (far) =>
  createServer({ allowHalfOpen: true }, (phone) => {
    const late = lateness[lines++ % lateness.length]
    const other = connect({ port: far, host: '127.0.0.1', allowHalfOpen: true })
    phone.pipe(other)
    other.on('data', (part) => setTimeout(() => phone.write(part), late))
    other.on('end', () => setTimeout(() => phone.end(), late))
    for (const [end, rest] of [
      [phone, other],
      [other, phone],
    ]) {
      end.on('error', () => rest.destroy())
      end.on('close', () => setTimeout(() => rest.destroy(), late))
    }
  })
server.stdout.on('data', (text) => {
  const [, far] = /localhost:(\d+)/.exec(String(text)) ?? []
  if (far && !isOpen) lineTo(Number(far)).listen(port, '127.0.0.1')
  isOpen ||= Boolean(far)
})
