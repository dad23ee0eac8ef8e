// Draws the emoji and the throws of the chat into public/static/chat/emoji/. They are Fluent Emoji, under
// the MIT licence: npm install --no-save @iconify-json/fluent-emoji
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import sharp from 'sharp'
import { root } from './prepare.mjs'

const folder = join(root, 'public/static/chat/emoji')
const source = createRequire(import.meta.url).resolve('@iconify-json/fluent-emoji/icons.json')
/**
 * Icon sets may come without aliases; the empty default keeps the lookup in `drawing` from
 * failing.
 */
const { icons, aliases = {} } = JSON.parse(readFileSync(source, 'utf8'))

/** In the order of the codes in contract/rules/chat.ts. */
const names = `slightly-smiling-face smiling-face winking-face-with-tongue face-with-spiral-eyes
  downcast-face-with-sweat zipper-mouth-face thumbs-up eyes nerd-face victory-hand person-facepalming
  princess waving-hand neutral-face star-struck face-with-rolling-eyes loudly-crying-face pouting-face
  beaming-face-with-smiling-eyes sleeping-face grinning-squinting-face yawning-face astonished-face
  red-heart pleading-face hot-face face-with-raised-eyebrow face-holding-back-tears clapping-hands
  grinning-face face-with-hand-over-mouth moai thinking-face face-vomiting shushing-face unamused-face
  grinning-face-with-sweat face-with-tears-of-joy face-with-medical-mask smirking-face
  smiling-face-with-sunglasses smirking-face exploding-head face-with-tears-of-joy money-mouth-face
  face-blowing-a-kiss face-screaming-in-fear slightly-smiling-face`.split(/\s+/)

/**
 * A name missing among the icons is tried once more as an alias, by the icon its `parent` names.
 * Failing both, it throws, so a wrong name stops the run.
 */
const drawing = (name) => {
  const icon = icons[name] ?? icons[aliases[name]?.parent]
  if (!icon) throw new Error(`no picture is called ${name}`)
  return icon.body
}
/**
 * Turns the body about the middle of its box: with size 32, around 16 16. A drawing in a box of
 * another size needs that size passed in, or it is cut or off centre.
 */
const svg = (body, turn = 0, size = 32) =>
  Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="192" height="192" viewBox="0 0 ${size} ${size}"><g transform="rotate(${turn} ${size / 2} ${size / 2})">${body}</g></svg>`,
  )

mkdirSync(folder, { recursive: true })
// The position in `names` becomes the file name, so the first is `0.png`. Names that occur twice
// must stay, because removing one would shift the number of every picture after it.
for (const [n, name] of names.entries())
  await sharp(svg(drawing(name)))
    .resize(96)
    .png({ palette: true, quality: 90, compressionLevel: 9 })
    .toFile(join(folder, `${n}.png`))

/** Moves for a second and then stays as it fell. */
async function throwing(file, frames) {
  const pictures = await Promise.all(
    frames.map((frame) => sharp(frame).resize(120).png().toBuffer()),
  )
  // Ten frames make nine of 90 ms, 810 ms of movement, and a last one of 1000 ms. `loop: 1` plays
  // them once.
  const delay = pictures.map((_, n) => (n === pictures.length - 1 ? 1000 : 90))
  const film = await sharp(pictures, { join: { animated: true } })
    .gif({ delay, loop: 1 })
    .toBuffer()
  writeFileSync(join(folder, file), film)
}

const hands = { shitou: 'raised-fist', jiandao: 'victory-hand', bu: 'raised-hand' }
/**
 * The nine moving frames go through the three hands in turn, tilted by 8 degrees left and right,
 * and are the same in each file. Only the upright last frame tells the result.
 */
const shapes = Object.values(hands).map(drawing)
for (const [file, name] of Object.entries(hands))
  await throwing(`${file}.gif`, [
    ...Array.from({ length: 9 }, (_, n) => svg(shapes[n % 3], n % 2 ? 8 : -8)),
    svg(drawing(name)),
  ])

/**
 * Spots count from 0 to 8, row by row, in a grid of three by three; 4 is the middle.
 */
const spots = {
  1: [4],
  2: [0, 8],
  3: [0, 4, 8],
  4: [0, 2, 6, 8],
  5: [0, 2, 4, 6, 8],
  6: [0, 2, 3, 5, 6, 8],
}
/**
 * Spot 5 has column 2 and row 1, so its circle stands at x 22, y 16.
 */
const die = (value) =>
  `<rect x="5" y="5" width="22" height="22" rx="5" fill="#fff" stroke="#cfd4da"/>${spots[value]
    .map((spot) => {
      const [x, y] = [10 + (spot % 3) * 6, 10 + Math.floor(spot / 3) * 6]
      const [r, ink] = value === 1 ? [3.4, '#d42a22'] : [2, value === 4 ? '#d42a22' : '#1d2129']
      return `<circle cx="${x}" cy="${y}" r="${r}" fill="${ink}"/>`
    })
    .join('')}`
// Steps of two keep neighbouring frames different: a throw of 1 shows 2, 4, 6 over and over, then
// 1. The turn grows by 40 degrees up to 320, so the upright last frame completes the circle.
for (let value = 1; value <= 6; value++)
  await throwing(`touzi${value}.gif`, [
    ...Array.from({ length: 9 }, (_, n) => svg(die(((value + n * 2) % 6) + 1), n * 40)),
    svg(die(value)),
  ])
