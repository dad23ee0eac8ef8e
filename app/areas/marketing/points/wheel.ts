/** Cells of the ring, clockwise from the upper left. */
export const cells = 8
/** In milliseconds. */
export const tick = 20
const turning = 5000

/** The light steps on every nth tick, more rarely the longer it runs. */
const pace = [
  { until: 1000, every: 1 },
  { until: 2000, every: 3 },
  { until: 3000, every: 5 },
]
/** The light steps once more where two paces meet. */
const meeting = [2000, 3000]

/** The nth tick, the first of which is 2, does nothing, steps, or steps unless the light has arrived. */
export function onTick(n: number): 'rest' | 'step' | 'arrive' {
  const time = n * tick
  const every = pace.find(({ until }) => time <= until)?.every ?? 9
  if (n % every && !meeting.includes(time)) return 'rest'
  return time <= turning ? 'step' : 'arrive'
}
