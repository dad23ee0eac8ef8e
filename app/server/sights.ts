import { savedScreens } from '@/shell/savedScreens'
import { topScreen } from '@/shell/stack'

/**
 * The server says in a few letters how a record reads that fills a form. The screen keeps them as long
 * as what is typed there, and sends them with whatever it saves: so a form is refused that would undo
 * what others have saved since.
 */
interface Seen {
  /** By the address of the reading. */
  sights: Record<string, string>
  /** Savings whose answers were lost. */
  lost: string[]
}
const key = 'seen'
/** A form is filled by one of the latest readings; all others would only make each request longer. */
const most = 20

/** What the screen on top has seen, for one request of it. */
export function sightsHere() {
  const screen = topScreen() ?? { id: 0, closed: true }
  const seen = (): Seen =>
    savedScreens.readDraft<Seen>(screen.id, key)?.value ?? { sights: {}, lost: [] }
  return {
    header() {
      const { sights, lost } = seen()
      return [...Object.entries(sights).map((sight) => sight.join(' ')), ...lost].join()
    },
    hear(header: string | null) {
      if (!header) return
      const [address = '', sight = ''] = header.split(' ')
      const others = Object.entries(seen().sights).filter(([other]) => other !== address)
      const sights = Object.fromEntries([...others.slice(1 - most), [address, sight]])
      savedScreens.keepDraft(screen, key, { sights, lost: [] })
    },
    /** Nobody knows whether this was saved: what it wrote mustn't count as somebody else's. */
    lose(wish: string) {
      const { sights, lost } = seen()
      if (Object.keys(sights).length)
        savedScreens.keepDraft(screen, key, { sights, lost: [...lost, wish].slice(-5) })
    },
  }
}
