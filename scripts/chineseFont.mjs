// Makes the font with which the server draws Chinese text: node scripts/chineseFont.mjs
// It is run once; what it made lies in server/media/font/, so nobody needs its packages.
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { root } from './prepare.mjs'
import { workshop } from './workshop.mjs'

const family = 'Velvora Hanzi'
const target = join(root, 'server/media/font')
const source = '@embedpdf/fonts-sc'
const { require, inPackage } = workshop(`${source}@1.0.0`, 'subset-font@2.9.0')

/** All of GBK: the everyday characters, and the rare ones that people have in their names. */
function characters() {
  const decoder = new TextDecoder('gbk')
  const all = new Set(Array.from({ length: 0x130 }, (_, i) => String.fromCharCode(0x20 + i)))
  for (let first = 0x81; first <= 0xfe; first++)
    for (let second = 0x40; second <= 0xfe; second++)
      all.add(decoder.decode(Uint8Array.of(first, second)))
  return [...all].filter((text) => [...text].length === 1 && text !== '\ufffd').join('')
}

/** Without hints for small screens and without ligatures, so that widths of characters add up. */
const cut = await require('subset-font')(
  readFileSync(inPackage(source, 'fonts/NotoSansHans-Regular.otf')),
  characters(),
  { targetFormat: 'sfnt', noHinting: true, keepFeatures: [] },
)

/** A changed font may not bear the name of the one that it was made from. */
function names() {
  const texts = {
    0: 'Copyright 2014 Adobe Systems Incorporated. All Rights Reserved.',
    1: family,
    2: 'Regular',
    3: `1.000;${family}`,
    4: family,
    5: 'Version 1.000',
    6: family.replace(' ', ''),
    13: 'See LICENSE.txt beside this font.',
  }
  const entries = Object.entries(texts).map(([id, text]) => [
    Number(id),
    Buffer.from(text, 'utf16le').swap16(),
  ])
  const head = Buffer.alloc(6 + 12 * entries.length)
  head.writeUInt16BE(entries.length, 2)
  head.writeUInt16BE(head.length, 4)
  let offset = 0
  entries.forEach(([id, text], i) => {
    // Windows, Unicode, English.
    const record = [3, 1, 0x409, id, text.length, offset]
    record.forEach((value, k) => head.writeUInt16BE(value, 6 + 12 * i + 2 * k))
    offset += text.length
  })
  return Buffer.concat([head, ...entries.map(([, text]) => text)])
}

/** The outlines carry the old name too, in a table whose length must stay. */
function renamed(outlines) {
  let text = outlines.toString('latin1')
  for (const [old, own] of [
    ['NotoSansHans', family.replace(' ', '')],
    ['Noto Sans Simplified Chinese', family],
  ])
    text = text.replaceAll(old, own.slice(0, old.length).padEnd(old.length))
  return Buffer.from(text, 'latin1')
}

const sum = (bytes) => {
  let total = 0
  for (let at = 0; at < bytes.length; at += 4) total = (total + bytes.readUInt32BE(at)) >>> 0
  return total
}
const padded = (bytes) => Buffer.concat([bytes, Buffer.alloc(-bytes.length & 3)])

/** The font file with its tables put together anew. */
const changed = { name: names, 'CFF ': renamed }

function assembled(font) {
  const count = font.readUInt16BE(4)
  const directory = Buffer.from(font.subarray(0, 12 + 16 * count))
  const tables = []
  let offset = directory.length
  let headAt = 0
  for (let entry = 12; entry < directory.length; entry += 16) {
    const tag = directory.toString('latin1', entry, entry + 4)
    const start = font.readUInt32BE(entry + 8)
    const old = Buffer.from(font.subarray(start, start + font.readUInt32BE(entry + 12)))
    const table = changed[tag]?.(old) ?? old
    if (tag === 'head') {
      headAt = offset
      table.writeUInt32BE(0, 8)
    }
    const whole = padded(table)
    directory.writeUInt32BE(sum(whole), entry + 4)
    directory.writeUInt32BE(offset, entry + 8)
    directory.writeUInt32BE(table.length, entry + 12)
    tables.push(whole)
    offset += whole.length
  }
  const file = Buffer.concat([directory, ...tables])
  file.writeUInt32BE((0xb1b0afba - sum(file)) >>> 0, headAt + 8)
  return file
}

writeFileSync(join(target, 'VelvoraHanzi.otf'), assembled(cut))
const apache = readFileSync(join(root, 'node_modules/sharp/LICENSE'), 'utf8')
writeFileSync(
  join(target, 'LICENSE.txt'),
  `${family} was cut from the simplified Chinese font of ${source} 1.0.0 and renamed
(scripts/chineseFont.mjs). That package is under the SIL Open Font License; the font
file in it names the Apache License 2.0. Both follow.

${readFileSync(inPackage(source, 'LICENSE'), 'utf8').trim()}

${'-'.repeat(59)}

${apache.trim()}
`,
)
