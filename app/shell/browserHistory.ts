// The browser's history follows the open screens. Entry i stands for screen i and holds only that
// number; entry 0 lies below the first screen, so that a back from there is heard too.

interface Followed {
  count: () => number
  /** Of the top screen. */
  address: () => string
  /** A back that was pressed while the history moved by itself. */
  back: () => unknown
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
  passesOver = navigator.vendor.startsWith('Apple')
  if (passesOver) addEventListener('click', heed, { capture: true, once: true })
}

/**
 * Safari's back button passes over the entries that a page made before anybody had tapped it, for as long
 * as they are there: the app would be left at once for the page before it. So the first tap makes them anew.
 */
let passesOver = false
let tapped = false
let unheeded = false
function heed() {
  tapped = true
  if (unheeded) void align()
}

let aligning = false
let hear: ((depth: number) => void) | undefined
let missedBacks = 0
/** How far our last move went forward, as long as a back may cross it. */
let justForward = 0
/** How long the history was with our own last entry on top. Links in a frame make it longer. */
let ownLength = Infinity
/** A move of the user's and one of ours that cross each other come to rest within this time. */
const crossing = 80

/** Answers whether the browser has moved at all. */
export function travel(by: number) {
  return new Promise<boolean>((resolve) => {
    let at = historyDepth()
    const to = at + by
    let backs = Math.min(0, by)
    function rest(moved: boolean) {
      clearTimeout(timer)
      hear = undefined
      missedBacks += Math.max(0, backs)
      justForward = Math.max(0, by)
      setTimeout(() => (justForward = 0), crossing)
      resolve(moved)
    }
    // Nobody is told of a step through the entries of a frame.
    let timer = setTimeout(rest, history.length > ownLength ? 250 : 1000, false)
    hear = (depth) => {
      backs += by > 0 && depth === at ? 1 : Math.max(0, at - depth)
      at = depth
      if (depth === to) return rest(true)
      clearTimeout(timer)
      timer = setTimeout(rest, crossing, true)
    }
    history.go(by)
  })
}

/** Where the user has gone. A back that crossed our own move was reckoned from the entry before that. */
export function depthWanted() {
  const depth = historyDepth()
  const oneBack = open.count() - 1
  return depth < oneBack ? Math.min(oneBack, depth + justForward) : depth
}

/** The browser has moved because we wanted it to. */
export function ownMove() {
  const own = aligning || hear !== undefined
  hear?.(historyDepth())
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
    if (unheeded && tapped) {
      unheeded = false
      reusable = 0
      if (have) await travel(-have)
    } else if (have > want) await travel(want - have)
    else if (have < want && reusable >= want) {
      if (!(await travel(want - have))) reusable = 0
    } else if (have < want) {
      history.pushState(mark(have + 1), '')
      unheeded ||= passesOver && !tapped
      ownLength = history.length
    } else break
  }
  reusable = 0
  history.replaceState(mark(open.count()), '', open.address())
  aligning = false
  while (missedBacks) {
    missedBacks--
    await open.back()
  }
}
