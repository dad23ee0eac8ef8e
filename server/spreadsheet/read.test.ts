import { CFB } from '@e965/xlsx'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { readSpreadsheet } from './read'
import { oldWorkbook, workbook } from './write'
import { zip } from './zip'

const rows = [
  ['货号', '颜色', '__proto__', '库存'],
  ['00712', 'A&B <店>', '13800001111', '12345678901234'],
  ['A-1', '', '=1+1', '12.5'],
]
const numbers = (row: string[]) => [...row.slice(0, 3), Number(row[3])]
const sent = [rows[0]!, ...rows.slice(1).map(numbers)]
const xlsx = Buffer.from(await workbook(sent))
const xls = Buffer.from(await oldWorkbook(sent))

test.each([
  ['.xlsx', xlsx],
  ['.xls', xls],
])('an %s file comes back as it was written', async (_, file) => {
  expect(await readSpreadsheet(file)).toEqual(rows)
})

test('an .xlsx file is strict XML: a spreadsheet program forgives less than our own reader', async () => {
  const parts = CFB.read(xlsx, { type: 'buffer' })
  const sheet = Buffer.from(CFB.find(parts, '/xl/worksheets/sheet1.xml')!.content).toString()
  const [, xml] = /^<\?xml[^>]*\?>(.*)$/s.exec(sheet)!
  expect(xml).toContain('店')
  // Pictures are the one kind of XML that something here reads strictly.
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1">${xml}</svg>`
  expect((await sharp(Buffer.from(drawing)).metadata()).format).toBe('svg')
})

const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main'
const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const sheet = (rowsXml: string) =>
  `<worksheet xmlns="${main}"><sheetData>${rowsXml}</sheetData></worksheet>`
/** A workbook whose sheets were moved: what it shows first was written last. */
const sheetOf = (rowsXml: string, otherRows = '') => ({
  '[Content_Types].xml': `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Override PartName="/xl/workbook.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/>${[1, 2].map((n) => `<Override PartName="/xl/worksheets/sheet${n}.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml"/>`).join('')}</Types>`,
  'xl/workbook.xml': `<workbook xmlns="${main}" xmlns:r="${office}"><sheets><sheet name="b" sheetId="2" r:id="r2"/><sheet name="a" sheetId="1" r:id="r1"/></sheets></workbook>`,
  'xl/_rels/workbook.xml.rels': `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${[1, 2].map((n) => `<Relationship Id="r${n}" Type="${office}/worksheet" Target="worksheets/sheet${n}.xml"/>`).join('')}</Relationships>`,
  'xl/worksheets/sheet1.xml': sheet(otherRows),
  'xl/worksheets/sheet2.xml': sheet(rowsXml),
})

test('one cell far below and to the right costs nothing', async () => {
  const far = `<row r="1"><c r="A1"><v>7</v></c><c r="XFD1"><v>1</v></c></row><row r="1048576"><c r="XFD1048576"><v>1</v></c></row>`
  const [first, ...others] = await readSpreadsheet(Buffer.from(await zip(sheetOf(far))))
  expect(first![0]).toBe('7')
  expect(first!.length).toBeLessThanOrEqual(100)
  expect(others).toEqual([])
})

test.each([
  ['a text that was renamed', Buffer.from('货号,颜色\n1,红'), '请选择 .xls 或 .xlsx 表格'],
  ['an empty file', Buffer.alloc(0), '请选择 .xls 或 .xlsx 表格'],
  ['half a file', xlsx.subarray(0, xlsx.length / 2), '表格无法读取'],
  [
    'a small file that unpacks to 100 MB',
    Buffer.from(await zip({ ...sheetOf(''), 'xl/media/a.bin': new Uint8Array(1e8) })),
    '表格无法读取',
  ],
  [
    'more text than a list of goods has',
    Buffer.from(
      await zip({ ...sheetOf(''), 'xl/sharedStrings.xml': '<si><t>永</t></si>'.repeat(1e6) }),
    ),
    '内容过多',
  ],
  ['a zip of something else', Buffer.from(await zip({ 'a.txt': 'a' })), '表格无法读取'],
  [
    'too many rows',
    Buffer.from(await workbook(Array.from({ length: 5002 }, (_, i) => [i]))),
    '5000行',
  ],
])('%s is refused', async (_, file, words) => {
  await expect(readSpreadsheet(file)).rejects.toThrow(words)
})

/** What is read of a file, and how much memory that takes at most. */
async function measured(file: Buffer) {
  const before = process.memoryUsage().rss
  let most = 0
  const watch = setInterval(() => (most = Math.max(most, process.memoryUsage().rss - before)), 5)
  const read = await readSpreadsheet(file).finally(() => clearInterval(watch))
  return { read, megabytes: most / 1e6 }
}

/** Changes what an archive says of its parts in their first heads, and again in its directory. */
function withHeads(
  archive: Uint8Array,
  first: (at: number) => void,
  directory: (at: number) => void,
) {
  for (let at = 0; at >= 0; at = archive.indexOf(0x50, at + 1)) {
    const mark = Buffer.from(archive.subarray(at, at + 4)).toString('latin1')
    if (mark === 'PK\x03\x04') first(at)
    if (mark === 'PK\x01\x02') directory(at)
  }
  return Buffer.from(archive.buffer)
}

test('a file that hides how much it holds takes no more memory than others', async () => {
  const archive = await zip({
    ...sheetOf('<row r="1"><c r="A1"><v>7</v></c></row>'),
    'xl/a.bin': new Uint8Array(5e8),
  })
  const view = new DataView(archive.buffer)
  // The directory calls the last part unpacked.
  let last = 0
  const file = withHeads(
    archive,
    () => {},
    (at) => (last = at),
  )
  view.setUint16(last + 10, 0, true)
  const { read, megabytes } = await measured(file)
  expect(read).toEqual([['7']])
  expect(megabytes).toBeLessThan(300)
})

test('rows that were coloured to the end, and other sheets, take no memory', async () => {
  const many = (cell: string) => `<row>${cell.repeat(50)}</row>`.repeat(2e4)
  const file = await zip(
    sheetOf(`<row><c r="A1"><v>7</v></c></row>${many('<c s="1"/>')}`, many('<c><v>12345</v></c>')),
  )
  const { read, megabytes } = await measured(Buffer.from(file))
  expect(read).toEqual([['7']])
  expect(megabytes).toBeLessThan(120)
})

test('a file that was written as a stream is read, though its first heads have no sizes', async () => {
  const archive = new Uint8Array(xlsx)
  const file = withHeads(
    archive,
    (at) => archive.fill(0, at + 14, at + 26),
    () => {},
  )
  expect(await readSpreadsheet(file)).toEqual(rows)
})

test('a file that keeps the reader busy is given up, and the server answers meanwhile', async () => {
  let beats = 0
  const heart = setInterval(() => beats++, 5)
  const much = Buffer.from(await workbook(Array.from({ length: 4900 }, () => Array(60).fill('永'))))
  await expect(readSpreadsheet(much, { seconds: 0.15 })).rejects.toThrow('表格无法读取')
  clearInterval(heart)
  expect(beats).toBeGreaterThan(15)
})

test('files damaged anywhere are read or refused, soon', async () => {
  let seed = 7
  const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below
  for (let i = 0; i < 24; i++) {
    const file = Buffer.from(i % 2 ? xls : xlsx)
    for (let n = 0; n < 4; n++) file[8 + random(file.length - 8)] = random(256)
    const start = performance.now()
    const reply = await readSpreadsheet(file, { seconds: 4 }).catch((error) => error.message)
    expect(Array.isArray(reply) || /表格/.test(reply)).toBe(true)
    expect(performance.now() - start).toBeLessThan(5000)
  }
}, 60_000)
