import { existsSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { root } from '../../settings'
import type { Picture } from './draw'

/**
 * A picture takes a processor some third of a second, which the server's own thread doesn't have. The
 * painters work beside it, begin with the first picture and leave when there is nothing more to do.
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

const idle: Painter[] = []

let working = 0

class Painter {
  private worker = new Worker(studio)
  private order?: Order
  private leaving?: NodeJS.Timeout

  constructor() {
    working++
    this.worker.on('message', ({ drawn, error }) => {
      const { done, failed } = this.order!
      if (drawn) done(Buffer.from(drawn))
      else failed(error)
      this.next()
    })
    this.worker.on('error', (error) => this.order?.failed(error))
    this.worker.on('exit', () => {
      working--
      if (idle.includes(this)) idle.splice(idle.indexOf(this), 1)
      if (orders.length) handOut()
    })
  }

  next() {
    clearTimeout(this.leaving)
    this.order = orders.shift()
    if (this.order) {
      this.worker.ref()
      this.worker.postMessage(this.order.picture)
      return
    }
    this.worker.unref()
    idle.push(this)
    this.leaving = setTimeout(() => void this.worker.terminate(), 20_000).unref()
  }
}

function handOut() {
  const free = idle.pop() ?? (working < most ? new Painter() : undefined)
  free?.next()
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
