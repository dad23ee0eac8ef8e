import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { sum } from '@contract/rules/sum'
import { root } from '../settings'

const fontfile = join(root, 'server/media/font/VelvoraHanzi.otf')
/** For the `font-family` of an SVG. */
export const fontFamily = 'Velvora Hanzi'
/** Of a letter's size: how far its line reaches above the baseline, and how high the line is. */
export const ascent = 0.88
export const lineHeight = 1.4

/** The width of each character that the font has, in thousandths of its size. */
function widthsIn(font: Buffer) {
  const table = (tag: string) => {
    let entry = 12
    while (font.toString('latin1', entry, entry + 4) !== tag) entry += 16
    return font.readUInt32BE(entry + 8)
  }
  const metrics = table('hmtx')
  const lastMetric = font.readUInt16BE(table('hhea') + 34) - 1
  const map = table('cmap')
  const segments = map + font.readUInt32BE(map + 8)
  const size = font.readUInt16BE(segments + 6)
  const widths = new Map<string, number>()
  for (let at = 0; at < size; at += 2) {
    // Four lists one after another: last character, first character, shift, place of the glyphs.
    const last = font.readUInt16BE(segments + 14 + at)
    const first = font.readUInt16BE(segments + 16 + size + at)
    const shift = font.readUInt16BE(segments + 16 + 2 * size + at)
    const place = segments + 16 + 3 * size + at
    const glyphs = font.readUInt16BE(place)
    for (let code = first; code <= last && code < 0xffff; code++) {
      const listed = glyphs ? font.readUInt16BE(place + glyphs + 2 * (code - first)) : code
      const glyph = listed && (listed + shift) & 0xffff
      if (glyph)
        widths.set(
          String.fromCharCode(code),
          font.readUInt16BE(metrics + 4 * Math.min(glyph, lastMetric)),
        )
    }
  }
  return widths
}

async function load() {
  const widths = widthsIn(await readFile(fontfile))
  // This makes the font known to SVG texts too. One drawn before leaves them boxes until the restart.
  await sharp({ text: { text: '字', fontfile, rgba: true } }).toBuffer()

  /** Emoji would be boxes, so they are left out. */
  const drawable = (text: string) =>
    [...text.normalize('NFC')].filter((character) => widths.has(character)).join('')

  const widthOf = (text: string, size: number) =>
    (sum(text, (character) => widths.get(character) ?? 0) * size) / 1000

  /** At most `most` lines that fit into `width`; what is missing after the last shows as "…". */
  function linesOf(text: string, size: number, width: number, most = Infinity) {
    const lines = text.split('\n').flatMap((line) => wrapped(drawable(line).trim(), size, width))
    if (lines.length <= most) return lines
    let end = lines[most - 1] ?? ''
    while (end && widthOf(`${end}…`, size) > width) end = end.slice(0, -1)
    return [...lines.slice(0, most - 1), `${end}…`]
  }

  function wrapped(text: string, size: number, width: number) {
    const lines: string[] = []
    let line = ''
    const add = (piece: string) => {
      if (line && widthOf((line + piece).trimEnd(), size) > width) {
        lines.push(line.trimEnd())
        line = ''
      }
      line += line ? piece : piece.trimStart()
    }
    // Latin words stay whole where they can, and no line begins with a comma.
    for (const piece of text.match(/[!-~]+|[^!-~][，。！？、；：）》」』”’…]*/g) ?? [])
      if (widthOf(piece, size) > width) [...piece].forEach(add)
      else add(piece)
    return [...lines, line.trimEnd()]
  }

  return { drawable, widthOf, linesOf }
}

let loading: ReturnType<typeof load> | undefined
/** To be awaited before any SVG with text is drawn; it measures texts, too. */
export const chineseFont = () => (loading ??= load())

export const escaped = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`)
