import { refuse } from '../refusal'

const atOnce = 2
const longestLine = 60
/** A sign-in needs a tenth of a second, and doesn't wait behind drawings that take ten times that. */
const lines = {
  short: { running: 0, waiting: [] as (() => void)[] },
  long: { running: 0, waiting: [] as (() => void)[] },
}

/**
 * Work that keeps a processor busy or takes hundreds of megabytes, such as drawing pictures, waits
 * its turn here: a few dozen requests must not stall everybody. Whoever finds the line full is
 * refused. Never ask for a turn inside of one.
 */
export async function costly<Result>(
  work: () => Promise<Result>,
  kind: keyof typeof lines = 'long',
): Promise<Result> {
  const line = lines[kind]
  if (line.running < atOnce) line.running++
  else if (line.waiting.length < longestLine)
    await new Promise<void>((turn) => line.waiting.push(turn))
  else refuse('服务器正忙，请稍后再试')
  try {
    return await work()
  } finally {
    const next = line.waiting.shift()
    if (next) next()
    else line.running--
  }
}
