import { existsSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { root } from '../../settings'
import type { Picture } from './draw'

/**
 * A picture takes a processor some third of a second, which the server's own thread doesn't have. The
 * painters work beside it, begin with the first picture and leave when nobody has asked for a while.
 */
const most = Math.max(1, Math.min(4, availableParallelism() - 1))
const studio = join(root, 'dist/server/painter.js')
const built = !import.meta.url.endsWith('.ts') && existsSync(studio)

interface Order {
  picture: Picture
  done: (drawn: Buffer) => void
  failed: (error: unknown) => void
}
const orders: Order[] = []
const idle: (() => void)[] = []
let painters = 0

/** Answers a function that makes the painter take the next order. */
function hire() {
  painters++
  const worker = new Worker(studio)
  let order: Order | undefined
  let leaving: NodeJS.Timeout | undefined
  const next = () => {
    clearTimeout(leaving)
    order = orders.shift()
    if (order) {
      worker.ref()
      worker.postMessage(order.picture)
      return
    }
    worker.unref()
    idle.push(next)
    leaving = setTimeout(() => {
      idle.splice(idle.indexOf(next), 1)
      void worker.terminate()
    }, 20_000).unref()
  }
  worker.on('message', ({ drawn, error }) => {
    if (drawn) order?.done(Buffer.from(drawn))
    else order?.failed(error)
    next()
  })
  worker.on('error', (error) => order?.failed(error))
  worker.on('exit', () => {
    painters--
    handOut()
  })
  return next
}

function handOut() {
  if (!orders.length) return
  const next = idle.pop() ?? (painters < most ? hire() : undefined)
  next?.()
}

/** The picture as a JPEG. */
export async function paint(picture: Picture): Promise<Buffer> {
  // The development server isn't built and draws by itself.
  if (!built) return (await import('./draw')).draw(picture)
  return new Promise((done, failed) => {
    orders.push({ picture, done, failed })
    handOut()
  })
}
