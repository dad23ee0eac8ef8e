import { onActivated, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
import { rowOf } from './bar'
import { savedScreens } from './savedScreens'
import { run, type Screen } from './stack'

/** How far before its end a screen is told of it. */
const nearEnd = '0px 0px 300px'

/** Where a screen's parts are scrolled to, through covering and reload, and when its end comes near. */
export function useScrolling(
  screen: Screen,
  scroller: Readonly<Ref<HTMLElement | null>>,
  end: Readonly<Ref<HTMLElement | null>>,
) {
  const scrolled = ref(false)
  /** The parts that somebody has scrolled. Out of the page they forget where they were. */
  const places = new Map<Element, [left: number, top: number]>()

  screen.keepPlaces = () => {
    // A screen that is out of the page already would only tell that it forgot.
    const box = scroller.value
    if (!box?.isConnected) return
    // A tap right after the first scroll comes before its event.
    if (box.scrollTop) places.set(box, [0, 0])
    for (const part of places.keys()) places.set(part, [part.scrollLeft, part.scrollTop])
    screen.scrolledTo = box.scrollTop
  }
  onActivated(() => {
    for (const [part, [left, top]] of places) {
      if (!part.isConnected) places.delete(part)
      else part.scrollTo({ left, top, behavior: 'instant' })
    }
  })
  let stayHere = () => {}
  screen.toTop = () => {
    stayHere()
    for (const part of places.keys()) {
      // From far below only the last of the way is seen.
      part.scrollTop = Math.min(part.scrollTop, 2 * part.clientHeight)
      part.scrollTo({ top: 0, behavior: 'smooth' })
    }
  }

  let near = false
  /** How high the content was whose end was told; after more rows there is another end. */
  let told = 0
  function tellEnd() {
    const box = scroller.value!
    if (!near || !places.has(box)) return
    const { scrollHeight } = box
    if (told !== scrollHeight) run(screen, 'reachBottom')
    told = scrollHeight
  }
  function moved({ target }: Event) {
    const part = target as Element
    if (!places.has(part)) places.set(part, [0, 0])
    if (part !== scroller.value) return
    // Asked for by a clear bar alone: it is a measure at each step of a scroll.
    if (rowOf(screen)?.bar === 'transparent') scrolled.value = part.scrollTop > 8
    tellEnd()
  }

  let observer: IntersectionObserver | undefined
  onMounted(() => {
    screen.scroller = scroller.value!
    observer = new IntersectionObserver(
      (entries) => {
        if (!end.value?.isConnected) return
        near = entries.at(-1)!.isIntersecting
        if (near) tellEnd()
        else told = 0
      },
      { root: scroller.value, rootMargin: nearEnd },
    )
    observer.observe(end.value!)
    const place = savedScreens.readPlace(screen.id)
    if (place) stayHere = returnTo(scroller.value!, place)
  })
  onBeforeUnmount(() => observer?.disconnect())

  return { scrolled, moved }
}

/**
 * After a reload the rows come back page by page, and with them the place where one was. Answers
 * what ends it.
 */
function returnTo(box: HTMLElement, place: number) {
  const until = Date.now() + 3000
  const go = () => {
    if (Date.now() > until || box.scrollTop >= place) stop()
    else box.scrollTo({ top: place })
  }
  const timer = setInterval(go, 100)
  const stop = () => clearInterval(timer)
  for (const touch of ['touchstart', 'wheel', 'keydown'])
    box.addEventListener(touch, stop, { once: true, passive: true })
  return stop
}
