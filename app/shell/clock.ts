import { ref } from 'vue'

/** How far the server's clock is ahead of this phone's: people set theirs by hand, or leave it wrong. */
let ahead = 0

const chinaDays = () => Math.floor((Date.now() + ahead + 8 * 3_600_000) / 86_400_000)
const day = ref(chinaDays())
setInterval(() => (day.value = chinaDays()), 1000)

/**
 * The server's time, by which deadlines run and days end; what only measures how long takes the phone's
 * own. Whatever is computed from it is computed again when China's day turns: a screen may stay open past
 * midnight. So keep a choice like "today", not its date.
 */
export function now() {
  void day.value
  return Date.now() + ahead
}

/**
 * A reply names the second in which it was written, and that lies between the question and the answer. A
 * phone that agrees with it stays as it is, however slow the connection.
 */
export function hearTime(written: string | null, asked: number) {
  const second = Date.parse(written ?? '')
  if (!second) return
  const least = second - Date.now()
  const most = second + 1000 - asked
  ahead = Math.max(least, Math.min(ahead, most))
  day.value = chinaDays()
}
