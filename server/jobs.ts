import type { Db } from './db/connection'
import { moveParcels } from './domain/couriers'
import { closeUnpaidOrders } from './domain/orders/end'

/** What happens without anybody asking. Several server processes may do it at once. */
const jobs: { seconds: number; run(db: Db): Promise<unknown> }[] = [
  { seconds: 10, run: closeUnpaidOrders },
  { seconds: 20, run: moveParcels },
]

export function startJobs(db: Db) {
  const timers = jobs.map(({ seconds, run }) => {
    let running = false
    return setInterval(async () => {
      if (running) return
      running = true
      await run(db).catch((error) => console.error(`${run.name}:`, error))
      running = false
    }, seconds * 1000)
  })
  return () => timers.forEach(clearInterval)
}
