import { mostPixels } from '@/platform/pictures'

/** The ways in which elements of the note are drawn, as their `data-draw` names them. */
export type Drawn =
  | 'rule'
  | 'text'
  | 'address'
  | 'title'
  | 'bar'
  | 'block'
  | 'split'
  | 'size'
  | 'sizeText'
  | 'side'
  | 'code'
  | 'total'

/** Sizes of the note are in units, of which the phone is so many wide. */
const phoneWidth = 750
/** An address is cut into lines of so many characters, or fewer where they are too wide. */
const longest = 25

const linesOfAddress = (address: string, line = longest) =>
  Array.from({ length: Math.max(1, Math.ceil(address.length / line)) }, (_, at) =>
    address.slice(at * line, (at + 1) * line),
  )

/**
 * Draws the note as it stands on the screen, element by element, so that it can be kept as one
 * picture, which ends where the note does.
 */
export function drawNote(canvas: HTMLCanvasElement, note: HTMLElement) {
  const frame = note.getBoundingClientRect()
  const unit = frame.width / phoneWidth
  const drawnHeight = frame.height + 40 * unit
  const scale = Math.min(2, Math.sqrt(mostPixels / frame.width / drawnHeight))
  canvas.width = frame.width * scale
  canvas.height = drawnHeight * scale
  const context = canvas.getContext('2d')
  if (!context) return
  context.scale(scale, scale)
  context.fillStyle = '#FFFFFF'
  context.fillRect(0, 0, frame.width, drawnHeight)

  const all = [...note.querySelectorAll<HTMLElement>('[data-draw]')].map((element) => {
    const { left, top, width, height } = element.getBoundingClientRect()
    const place = { left: left - frame.left, top: top - frame.top, width, height }
    const text = element.dataset.text ?? element.textContent.trim()
    return { ...place, text, kind: element.dataset.draw as Drawn }
  })
  const each = (kind: Drawn, draw: (one: (typeof all)[0]) => void) =>
    all.filter((one) => one.kind === kind).forEach(draw)
  const fill = (kind: Drawn, colour: string) => {
    context.fillStyle = colour
    each(kind, ({ left, top, width, height }) => context.fillRect(left, top, width, height))
  }
  const family = getComputedStyle(note).fontFamily
  const write = (size: number, weight: 'bold' | 'normal' = 'normal') => {
    context.fillStyle = '#000000'
    context.font = `${weight} ${size * unit}px ${family}`
  }

  /** A text that is too wide for its place goes on below, as it does on the screen. */
  function linesIn(text: string, width: number) {
    const lines = ['']
    for (const letter of text) {
      const longer = lines.at(-1)! + letter
      if (context!.measureText(longer).width > width + 1) lines.push(letter)
      else lines[lines.length - 1] = longer
    }
    return lines
  }

  fill('rule', '#E4E4E4')
  write(26)
  each('text', ({ text, left, top, width, height }) => {
    const lines = linesIn(text, width)
    lines.forEach((part, at) =>
      context.fillText(part, left, top + (height / lines.length) * (at + 0.5) + 10 * unit),
    )
  })
  each('address', ({ text, left, top, width, height }) => {
    const lines = linesOfAddress(text, Math.min(longest, Math.floor(width / (26 * unit))))
    const first = lines.length > 1 ? 22 * unit : height / 2 + 10 * unit
    lines.forEach((part, at) =>
      context.fillText(part, left, top + first + (height / lines.length) * at),
    )
  })
  write(38, 'bold')
  context.textAlign = 'center'
  each('title', ({ text, left, width, top }) =>
    context.fillText(text, left + width / 2, top + 34 * unit),
  )
  fill('bar', '#F9DD58')
  fill('block', '#F7F7F7')
  fill('split', '#353535')
  context.strokeStyle = '#E4E4E4'
  each('size', ({ left, top, width, height }) => context.strokeRect(left, top, width, height))
  fill('size', '#EFECDF')
  write(26)
  each('sizeText', ({ text, left, width, top }) =>
    context.fillText(text, left + width / 2, top + 30 * unit),
  )
  context.textAlign = 'left'
  each('side', ({ text, left, top }) => context.fillText(text, left, top + 30 * unit))
  write(26, 'bold')
  each('code', ({ text, left, top, width, height }) => {
    const lines = linesIn(text, width)
    lines.forEach((part, at) =>
      context.fillText(part, left, top + 30 * unit + (height / lines.length) * at),
    )
  })
  write(32, 'bold')
  each('total', ({ text, left, top }) => context.fillText(text, left, top + 34 * unit))
}
