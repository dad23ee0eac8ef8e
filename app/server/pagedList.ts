import { nextTick, onMounted, reactive, toRaw, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { holdPlace } from '@/shell/holdPlace'
import { currentScreen, onReachBottom } from '@/shell/screen'
import { toast } from '@/shell/feedback'
import { topScreen } from '@/shell/stack'
import { failureOf } from './reading'
import { succeeded, type Reply } from './request'

export interface PageAsked {
  /** Rows a page. */
  limit: number
  /** Number of the page, from 1. */
  offset: number
  /** Where the last row stands, if rows tell their `place`. */
  after?: string
}

/** The server answers no more at once. */
const mostRows = 1000
/** Rows without a name of their own are told apart by all that they say. */
export const byAll = (row: unknown) => JSON.stringify(row)

/** About what a screen shows: the rest of the first page is built once these are seen. */
const firstSeen = 4
const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)))

interface ListOptions<Row, Wish> {
  /** Names a row: new ones at the top move others to the next page, where they come again. */
  key: keyof Row | ((row: Row) => unknown)
  /** What is asked for. It is taken when the list is asked anew, and holds for all pages of that. */
  wish?: () => Wish
  /** Where a row stands on the server: what comes next is asked for behind the last one. */
  place?: keyof Row
  /** Rows a page; a list that changes its shape may change it with its question. */
  size?: MaybeRefOrGetter<number>
  /** A page with fewer rows than this is the last one, by default one that isn't full; 0: none is. */
  endsBelow?: number
  /** A toast for whoever reaches the end; without it `ListEnd` says so below the last row. */
  endText?: string
  /** The first page waits for `reload()`. */
  later?: boolean
  /** The list scrolls in a box of its own, which calls `more()`. */
  ownScroll?: boolean
}

/**
 * Rows that come page by page. The next page is asked for at the bottom of the screen; a page that
 * failed is asked for again, and replies to an older question are dropped.
 */
export function usePagedList<Row, Wish extends object = object>(
  /** `quiet`: nobody has asked for it, so a lost connection needn't be told. */
  read: (asked: Wish & PageAsked, options: { quiet: boolean }) => Promise<Reply<{ list: Row[] }>>,
  {
    key,
    wish = () => ({}) as Wish,
    place,
    size = 10,
    endsBelow = undefined,
    endText = '',
    later = false,
    ownScroll = false,
  }: ListOptions<Row, Wish>,
) {
  const screen = currentScreen()
  const nameOf = (row: Row) => (typeof key === 'function' ? key(row) : row[key])
  let question = 0
  let wanted: Wish | undefined
  /** How far the server's list has been read, and how many rows were here then. */
  let passed = 0
  let held = 0
  let filled = 0
  let ended = false
  /** The reading that is under way. */
  let reading: Promise<void> | undefined
  let looksAgain = false
  let refreshing: Promise<void> | undefined

  const list = reactive({
    rows: [] as Row[],
    /** No page has arrived yet: show a skeleton. */
    waiting: true,
    /** There is nothing to show. */
    empty: false,
    /** There have been rows, so an empty list is the doing of its filters. */
    seen: false,
    /** For `ListEnd`. */
    tail: { loading: false, end: false, failed: false as boolean | string },
    /** Asks for the first page again; the old rows stay until it is there. */
    async reload() {
      wanted = undefined
      passed = filled = 0
      ended = false
      await next()
    },
    /** Asks another question: a skeleton takes the place of the old rows, and one sees the start. */
    async restart() {
      Object.assign(list, { rows: [], waiting: true, empty: false })
      if (!ownScroll) screen.scroller?.scrollTo({ top: 0 })
      await list.reload()
    },
    /**
     * Asks again for all pages that are shown, so that the place on the screen stays. What is asked already
     * comes first: on a slow line nothing would ever arrive where people talk all the time.
     */
    refresh: () => (reading ? (refreshing ??= refreshLater()) : refresh()),
    /** Asks for the next page, or for the one that failed. */
    async more() {
      if (ended) {
        // A tap may have left the screen while it still moved. A short list is seen to end.
        const long = list.rows.length > toValue(size)
        if (endText && long && screen === topScreen()) toast(endText, { here: true })
        return
      }
      const onlyLooks = reading && looksAgain
      await (reading ?? next())
      // That brought nothing new at the end.
      if (onlyLooks) await list.more()
    },
  }) as {
    rows: Row[]
    waiting: boolean
    empty: boolean
    seen: boolean
    tail: { loading: boolean; end: boolean; failed: boolean | string }
    reload: () => Promise<void>
    restart: () => Promise<void>
    refresh: () => Promise<void>
    more: () => Promise<void>
  }

  async function refreshLater() {
    while (reading) await reading
    refreshing = undefined
    await refresh()
  }

  async function refresh() {
    filled = 0
    const pages = Math.min(passed, mostRows) / toValue(size)
    await next(Math.max(1, Math.floor(pages)))
  }

  async function next(again = 0) {
    looksAgain = again > 0
    const own = (reading = readPages(++question, again))
    await own
    if (own !== reading) return
    reading = undefined
    if (!ownScroll && list.rows.length && !list.tail.failed) await fillScreen()
  }

  /** `again`: that many pages from the first on, at once. */
  async function readPages(asked: number, again: number) {
    const limit = toValue(size) * (again || 1)
    // Rows taken off here have moved the later ones up on the server.
    const start = again || !passed ? 0 : passed - held + list.rows.length
    const offset = Math.floor(start / limit) + 1
    const had = start && list.rows.length
    const after = place && start ? String(list.rows.at(-1)?.[place] ?? '') : ''
    const unseen = again > 0 && !list.waiting
    wanted ??= { ...wish() }
    // A second reading stays unseen: a line about it would move the end of the list.
    Object.assign(list.tail, { loading: !again, failed: false })
    const page = { limit, offset, ...(after && { after }) }
    const reply = await read({ ...wanted, ...page }, { quiet: unseen })
    if (asked !== question) return
    list.tail.loading = false
    if (!succeeded(reply)) return void (list.tail.failed = !unseen && failureOf(reply))
    const rows = reply.data?.list ?? []
    if (list.waiting && !ownScroll && rows.length > firstSeen) {
      Object.assign(list, { rows: rows.slice(0, firstSeen), waiting: false })
      await painted()
      if (asked !== question) return
    }
    const old = start ? toRaw(list.rows) : []
    const known = new Set(old.map(nameOf))
    const fresh = rows.slice(after ? 0 : start % limit).filter((row) => !known.has(nameOf(row)))
    if (unseen) renew(fresh, limit)
    else list.rows = [...old, ...fresh]
    // Rows beyond what the server answers at once stay as they were.
    if (!unseen || list.rows.length <= limit) {
      passed = offset * limit
      held = had + fresh.length
      ended = isLast(rows.length, limit)
    }
    list.waiting = false
    list.tail.end = ended && !endText
    list.empty = !list.rows.length
  }

  const isLast = (count: number, limit: number) =>
    endsBelow !== 0 && count < limit - (endsBelow ? toValue(size) - endsBelow : 0)

  /** Fresh rows replace the old ones without a visible change, unless one of them differs. */
  function renew(fresh: Row[], asked: number) {
    const before = new Map(list.rows.map((row) => [nameOf(row), row]))
    const same = (row: Row) => {
      const old = before.get(nameOf(row))
      return old && JSON.stringify(toRaw(old)) === JSON.stringify(row) ? old : row
    }
    const here = new Set(fresh.map(nameOf))
    const rest = list.rows.slice(asked).filter((row) => !here.has(nameOf(row)))
    const settle = holdPlace(screen.scroller)
    list.rows = [...fresh.map(same), ...rest]
    void settle()
  }

  /** A high window may have room for more than a page, and then nobody can scroll for the next. */
  async function fillScreen() {
    await nextTick()
    const box = screen.scroller
    if (!box || screen !== topScreen() || box.scrollHeight > box.clientHeight + 50) return
    if (!ended && filled++ < 4) await list.more()
  }

  // Rows that leave the list here make room: for what comes next, or for saying that there is nothing.
  watch(
    () => list.rows.length,
    (now, before) => {
      list.seen ||= now > 0
      if (now >= before || list.waiting) return
      if (ended) list.empty = !now
      else if (!ownScroll) void fillScreen()
      else if (!now) void list.more()
    },
  )

  if (!ownScroll) onReachBottom(() => void (list.tail.failed || list.more()))
  if (!later) onMounted(list.reload)
  return list
}
