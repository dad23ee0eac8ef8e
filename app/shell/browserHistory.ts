// The browser's history follows the open screens. Entry i stands for screen i and holds only that
// number; entry 0 lies below the first screen, so that a back from there is heard too.

interface Followed {
  count: () => number
  /** Of the top screen. */
  address: () => string
}

let open: Followed
let visit = ''

/** For which screen the browser's present entry stands. */
export const historyDepth = (): number =>
  history.state && history.state.visit === visit ? history.state.depth : 0
const mark = (depth: number) => ({ visit, depth })

/** `anew`: the present entry is the one below the first screen. */
export function followScreens(screens: Followed, ownVisit: string, anew: boolean) {
  open = screens
  visit = ownVisit
  if (anew) history.replaceState(mark(0), '')
}

let aligning = false
let arrived: (() => void) | undefined
/** How long the history was with our own last entry on top. Links in a frame make it longer. */
let ownLength = Infinity

export function travel(by: number) {
  return new Promise<void>((resolve) => {
    // Nobody is told of a step through the entries of a frame.
    const timer = setTimeout(() => arrived?.(), history.length > ownLength ? 250 : 1000)
    arrived = () => {
      clearTimeout(timer)
      arrived = undefined
      resolve()
    }
    history.go(by)
  })
}

/** The browser has moved because we wanted it to. */
export function ownMove() {
  const own = aligning || arrived !== undefined
  arrived?.()
  return own
}

let reusable = 0
/** Entries up to here are still there after a back that was refused. */
export const keepEntries = (depth: number) => (reusable = depth)

/** Brings the browser into line with the screens, one move at a time; later changes join in. */
export async function align() {
  if (aligning) return
  aligning = true
  await Promise.resolve()
  for (;;) {
    const want = open.count()
    const have = historyDepth()
    if (have > want) await travel(want - have)
    else if (have < want && reusable >= want) {
      reusable = 0
      await travel(want - have)
    } else if (have < want) {
      history.pushState(mark(have + 1), '')
      ownLength = history.length
    } else break
  }
  reusable = 0
  history.replaceState(mark(open.count()), '', open.address())
  aligning = false
}
