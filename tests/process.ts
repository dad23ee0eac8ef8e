import { spawn } from 'node:child_process'
import { createInterface } from 'node:readline'
import { root } from '@server/settings'

/**
 * A server in a process of its own, which may be killed and started again on the same folder. The one
 * that was built last starts sooner.
 */
export async function startProcess(
  folder: string,
  settings: Record<string, string> = {},
  { built = false, project = root } = {},
) {
  const program = built ? ['dist/server/main.js'] : ['--import', 'tsx', 'server/main.ts']
  const server = spawn(process.execPath, [...program, '--empty'], {
    cwd: project,
    stdio: ['ignore', 'pipe', 'pipe'],
    env: { ...process.env, DATABASE_URL: '', PORT: '0', VELVORA_DATA: folder, ...settings },
  })
  const ended = new Promise((done) => server.once('exit', done))
  const end = (signal: NodeJS.Signals) => (server.kill(signal), ended)
  const said: string[] = []
  let [origin, trouble] = ['', '']
  server.stderr.on('data', (text) => {
    trouble += text
    process.stderr.write(text)
  })
  for await (const line of createInterface(server.stdout)) {
    said.push(line)
    origin ||= /http:\S+/.exec(line)?.[0].replace('localhost', '127.0.0.1') ?? ''
    // The last that it says of itself.
    if (line.includes('/desk')) return { origin, said, end }
  }
  await ended
  throw new Error(`The server did not start: ${trouble}`)
}
