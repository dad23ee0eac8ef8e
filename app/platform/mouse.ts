const fields = 'input, textarea, select'

/** The parts that follow a finger hear of it as of a touch; true when one of them took it. */
function touch(kind: 'start' | 'move' | 'end', target: Element, { clientX, clientY }: MouseEvent) {
  const finger = { identifier: 0, target, clientX, clientY }
  const touches = kind === 'end' ? [] : [finger]
  const event = new Event(`touch${kind}`, { bubbles: true, cancelable: true })
  Object.assign(event, { touches, targetTouches: touches, changedTouches: [finger] })
  return !target.dispatchEvent(event)
}

function rowAround(element: Element | null): Element | undefined {
  for (let box = element; box; box = box.parentElement)
    if (box.scrollWidth > box.clientWidth && /auto|scroll/.test(getComputedStyle(box).overflowX))
      return box
  return undefined
}

/** Pulls a row that a finger would scroll, and lets it go where its parts want to stand. */
function pullRow(row: HTMLElement) {
  const start = row.scrollLeft
  const snaps = getComputedStyle(row).scrollSnapType !== 'none'
  row.style.scrollSnapType = 'none'
  return {
    by: (way: number) => (row.scrollLeft = start - way),
    end(way: number) {
      const edge = row.getBoundingClientRect().left - row.scrollLeft
      const places = [...row.children].map((part) => part.getBoundingClientRect().left - edge)
      // However short the pull was, it means another part.
      const next = places.filter((place) => (place - start) * way < 0)
      const far = (place: number) => Math.abs(place - row.scrollLeft)
      if (snaps) row.scrollTo({ left: next.sort((a, b) => far(a) - far(b))[0], behavior: 'smooth' })
      setTimeout(() => (row.style.scrollSnapType = ''), 500)
    },
  }
}

function press(down: PointerEvent) {
  const { target } = down
  if (down.pointerType !== 'mouse' || down.button !== 0) return
  if (!(target instanceof Element) || target.closest(fields)) return
  const row = rowAround(target)
  let pulled: ReturnType<typeof pullRow> | undefined
  let taken = false
  const wayOf = ({ clientX, clientY }: MouseEvent) => [
    clientX - down.clientX,
    clientY - down.clientY,
  ]

  const move = (event: PointerEvent) => {
    const [x, y] = wayOf(event) as [number, number]
    if (touch('move', target, event)) taken = true
    else if (row && !taken && Math.abs(x) > 6 && Math.abs(x) > Math.abs(y)) {
      pulled = pullRow(row as HTMLElement)
      taken = true
    }
    pulled?.by(x)
    if (taken) getSelection()?.removeAllRanges()
  }
  const end = (event: PointerEvent) => {
    removeEventListener('pointermove', move)
    for (const kind of ['pointerup', 'pointercancel'] as const) removeEventListener(kind, end)
    touch('end', target, event)
    pulled?.end(wayOf(event)[0]!)
    if (!taken) return
    const drop = (click: Event) => click.stopImmediatePropagation()
    addEventListener('click', drop, { capture: true })
    setTimeout(() => removeEventListener('click', drop, { capture: true }))
  }
  touch('start', target, down)
  addEventListener('pointermove', move)
  for (const kind of ['pointerup', 'pointercancel'] as const) addEventListener(kind, end)
}

/** On a computer the mouse does what a finger does: it swipes, pulls and turns wheels. */
export function letMouseSwipe() {
  addEventListener('pointerdown', press)
  // The browser would carry the picture away instead.
  addEventListener(
    'dragstart',
    (event) => event.target instanceof HTMLImageElement && event.preventDefault(),
  )
}
