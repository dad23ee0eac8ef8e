/** The most messages at once, as a phone sends them that had no network; beyond that nobody types so fast. */
const atOnce = 200
const eachSecond = 2

const paces = new Map<string, { left: number; time: number }>()

/** Counts a message, and answers whether it comes faster than any person writes. */
export function isTooFast(userId: string) {
  const time = performance.now()
  const before = paces.get(userId) ?? { left: atOnce, time }
  const left = Math.min(atOnce, before.left + ((time - before.time) / 1000) * eachSecond)
  if (left < 1) return true
  // Whoever was quiet for so long has all of it again.
  if (paces.size > 10_000)
    for (const [id, pace] of paces)
      if (time - pace.time > (atOnce / eachSecond) * 1000) paces.delete(id)
  paces.set(userId, { left: left - 1, time })
  return false
}
