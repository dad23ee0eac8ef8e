import { createHash } from 'node:crypto'
import { rmSync } from 'node:fs'
import { createConnection, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Two processes on one folder of the embedded database lose data in silence. The lock is a socket,
 * because the system takes it back however the process ends.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  const name = `velvora-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`
  const path =
    process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`)
  for (let attempt = 0; ; attempt++) {
    const lock = createServer((socket) => socket.end())
    const taken = await new Promise<boolean>((done, fail) => {
      lock.once('error', (error: NodeJS.ErrnoException) =>
        error.code === 'EADDRINUSE' ? done(true) : fail(error),
      )
      lock.listen(path, () => done(false))
    })
    if (!taken) {
      lock.unref()
      return () => lock.close()
    }
    if (attempt > 0 || (await answers(path))) {
      throw new Error(
        `数据目录 ${folder} 正被另一个 Velvora 进程使用。\nThe data folder ${folder} is in use by another Velvora process. Stop that one, or choose another folder with VELVORA_DATA.`,
      )
    }
    rmSync(path, { force: true })
  }
}

const answers = (path: string) =>
  new Promise<boolean>((done) => {
    const socket = createConnection(path)
    socket.once('connect', () => {
      socket.destroy()
      done(true)
    })
    socket.once('error', () => done(false))
  })
