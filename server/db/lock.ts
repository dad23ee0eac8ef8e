import { createHash } from 'node:crypto'
import { realpathSync, rmSync, statSync } from 'node:fs'
import { createConnection, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

/**
 * Two processes on one folder of the embedded database lose data in silence. The lock is a socket,
 * because the system takes it back however the process ends.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  const inUse = () =>
    Object.assign(
      new Error(
        `数据目录 ${folder} 正被另一个 Velvora 进程使用。\nThe data folder ${folder} is in use by another Velvora process. Stop that one, or choose another folder with VELVORA_DATA.`,
      ),
      { code: 'FOLDER_IN_USE' },
    )
  for (const address of addressesFor(realpathSync(folder))) {
    let lock = await listen(address)
    if (lock === 'taken' && !(await answers(address))) {
      // The process that held the lock was killed. Of two that take over at once, the later one has it.
      rmSync(address, { force: true })
      lock = await listen(address)
      const own = inode(address)
      await wait(50)
      if (inode(address) !== own) throw inUse()
    }
    if (lock === 'taken') throw inUse()
    if (lock) return () => void lock.close()
  }
  throw new Error(`no socket can be opened to lock ${folder}`)
}

/** In the folder itself every process finds it; some shared disks hold no sockets, though. */
function addressesFor(folder: string) {
  const name = `velvora-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`
  if (process.platform === 'win32') return [`\\\\.\\pipe\\${name}`]
  const inside = join(folder, 'in-use')
  const aside = join(tmpdir(), name)
  // The system cuts longer addresses off.
  return Buffer.byteLength(inside) < 100 ? [inside, aside] : [aside]
}

const listen = (address: string) =>
  new Promise<Server | 'taken' | undefined>((done) => {
    const lock = createServer((socket) => socket.end())
    lock.once('error', ({ code }: NodeJS.ErrnoException) =>
      done(code === 'EADDRINUSE' ? 'taken' : undefined),
    )
    lock.listen(address, () => done(lock.unref()))
  })

const inode = (address: string) => statSync(address, { throwIfNoEntry: false })?.ino

const answers = (address: string) =>
  new Promise<boolean>((done) => {
    const socket = createConnection(address)
    socket.once('connect', () => {
      socket.destroy()
      done(true)
    })
    socket.once('error', () => done(false))
  })
