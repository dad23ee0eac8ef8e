import { refuse } from '../refusal'

const atOnce = 2
const longestLine = 60
const line: (() => void)[] = []
let running = 0

/**
 * Work that keeps a processor busy or takes hundreds of megabytes, such as drawing pictures, waits
 * its turn here: a few dozen requests must not stall everybody. Whoever finds the line full is
 * refused. Never ask for a turn inside of one.
 */
export async function costly<Result>(work: () => Promise<Result>): Promise<Result> {
  if (running < atOnce) running++
  else if (line.length < longestLine) await new Promise<void>((turn) => line.push(turn))
  else refuse('服务器正忙，请稍后再试')
  try {
    return await work()
  } finally {
    const next = line.shift()
    if (next) next()
    else running--
  }
}
