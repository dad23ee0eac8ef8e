import { refuse } from '../refusal'

interface Line {
  /** How many may wait in it, and be served, for one address; where that is told. */
  each: number
  waiting: { turn: () => void; from: string }[]
  /** The number of requests that wait or are served, by address. */
  present: Map<string, number>
}
const line = (each = Infinity): Line => ({ each, waiting: [], present: new Map() })

/** Lines that share their places are served in turn, so that a crowd in one keeps nobody in another. */
const room = (lines: Record<string, Line>) => ({
  atOnce: 2,
  running: 0,
  lines: Object.values(lines),
})

const longestLine = 60
const lines = {
  /** A sign-in needs a tenth of a second, and doesn't wait behind drawings that take ten times that. */
  password: line(),
  member: line(),
  /** Whatever somebody without an account may have drawn. */
  stranger: line(6),
  /** Smaller versions of pictures, of which a page asks for dozens; nobody tells there who they are. */
  smaller: line(30),
}
const { password, ...long } = lines
const rooms = [room({ password }), room(long)]

export interface Place {
  line: keyof typeof lines
  /** The address of who asks. */
  from?: string
}

/**
 * Work that keeps a processor busy or takes hundreds of megabytes, such as drawing pictures, waits
 * its turn here: a few dozen requests must not stall everybody. Whoever finds the line full is
 * refused. Never ask for a turn inside of one.
 */
export async function costly<Result>(
  work: () => Promise<Result>,
  { line: name, from = '' }: Place = { line: 'member' },
): Promise<Result> {
  const own = lines[name]
  const shared = rooms.find((one) => one.lines.includes(own))!
  const present = own.present.get(from) ?? 0
  if (own.waiting.length >= longestLine || (from && present >= own.each))
    refuse('服务器正忙，请稍后再试')
  if (from) own.present.set(from, present + 1)
  if (shared.running < shared.atOnce) shared.running++
  else await new Promise<void>((turn) => own.waiting.push({ turn, from }))
  try {
    return await work()
  } finally {
    leave(own, from)
    // The line that was served goes to the end of the row.
    const next = shared.lines.findIndex(({ waiting }) => waiting.length)
    if (next < 0) shared.running--
    else {
      const [served] = shared.lines.splice(next, 1)
      shared.lines.push(served!)
      served!.waiting.shift()!.turn()
    }
  }
}

function leave({ present }: Line, from: string) {
  const left = (present.get(from) ?? 0) - 1
  if (left > 0) present.set(from, left)
  else present.delete(from)
}
