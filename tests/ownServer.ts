import { spawn, type ChildProcess } from 'node:child_process'
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test as base } from './journey'

/** A folder with the data of a server that nobody has used yet. */
export function newData() {
  const folder = mkdtempSync(join(tmpdir(), 'velvora-own-'))
  cpSync(process.env.EMPTY_DATA!, folder, { recursive: true })
  return folder
}

export class OwnServer {
  origin = 'http://127.0.0.1:0'
  private child?: ChildProcess
  constructor(
    private folder: string,
    private settings: Record<string, string> = {},
  ) {}

  /** The first time on any free port, then where it was. */
  async start() {
    const { port } = new URL(this.origin)
    const own = { PORT: port, VELVORA_TEST: '1', VELVORA_DATA: this.folder }
    const env = { ...process.env, ...own, ...this.settings }
    const child = spawn(process.execPath, ['dist/server/main.js', '--empty'], { env })
    this.child = child
    this.origin = await new Promise<string>((ready, fail) => {
      child.stdout.on('data', (text) => {
        const [, found] = /localhost:(\d+)/.exec(String(text)) ?? []
        if (found) ready(`http://127.0.0.1:${found}`)
      })
      child.on('exit', () => fail(new Error('the server ended')))
    })
  }
  async end(signal: 'SIGTERM' | 'SIGKILL' = 'SIGTERM') {
    const child = this.child
    if (!child || child.exitCode !== null || child.signalCode) return
    const gone = new Promise((done) => child.once('exit', done))
    child.kill(signal)
    await gone
  }
}

/** A journey with a server for itself, which may be ended, killed and started again. */
export const test = base.extend<{ settings: Record<string, string>; own: OwnServer }>({
  settings: [{}, { option: true }],
  own: async ({ settings }, use) => {
    const folder = newData()
    const own = new OwnServer(folder, settings)
    await own.start()
    await use(own)
    await own.end('SIGKILL')
    rmSync(folder, { recursive: true, force: true })
  },
})
