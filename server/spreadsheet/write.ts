import { setImmediate } from 'node:timers/promises'
import { zip } from './zip'

const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const office = 'http://schemas.openxmlformats.org'
const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml'

const frame = {
  '[Content_Types].xml': `<Types xmlns="${office}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/xl/workbook.xml" ContentType="${type}.sheet.main+xml"/><Override PartName="/xl/worksheets/sheet1.xml" ContentType="${type}.worksheet+xml"/></Types>`,
  '_rels/.rels': `<Relationships xmlns="${office}/package/2006/relationships"><Relationship Id="r1" Type="${office}/officeDocument/2006/relationships/officeDocument" Target="xl/workbook.xml"/></Relationships>`,
  'xl/workbook.xml': `<workbook xmlns="${office}/spreadsheetml/2006/main" xmlns:r="${office}/officeDocument/2006/relationships"><sheets><sheet name="Sheet1" sheetId="1" r:id="r1"/></sheets></workbook>`,
  'xl/_rels/workbook.xml.rels': `<Relationships xmlns="${office}/package/2006/relationships"><Relationship Id="r1" Type="${office}/officeDocument/2006/relationships/worksheet" Target="worksheets/sheet1.xml"/></Relationships>`,
}

// Characters that XML can't hold come in by pasting.
const escaped = (text: string) =>
  text
    // eslint-disable-next-line no-control-regex
    .replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g, '')
    .replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`)

/** Texts stay texts: a phone keeps its zeros, and a name that begins with "=" computes nothing. */
const cell = (value: string | number) =>
  typeof value === 'number'
    ? `<c><v>${value}</v></c>`
    : `<c t="inlineStr"><is><t xml:space="preserve">${escaped(value)}</t></is></c>`

type Rows = (string | number)[][]

/** Wide enough for what stands in the first rows; a Chinese character is two Latin ones wide. */
function widthsOf(rows: Rows) {
  const widths: number[] = []
  for (const row of rows.slice(0, 500))
    row.forEach((value, i) => {
      const text = String(value)
      const wide = text.match(/[\u1100-\uffff]/g)?.length ?? 0
      widths[i] = Math.min(60, Math.max(widths[i] ?? 8, text.length + wide + 2))
    })
  return widths
}

/** So many rows are written before others are answered. */
const atOnce = 1000

/** An .xlsx file of one sheet. */
export async function workbook(rows: Rows): Promise<Uint8Array<ArrayBuffer>> {
  let data = ''
  for (let at = 0; at < rows.length; at += atOnce) {
    for (const row of rows.slice(at, at + atOnce)) data += `<row>${row.map(cell).join('')}</row>`
    await setImmediate()
  }
  const columns = widthsOf(rows).map(
    (width, i) => `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1"/>`,
  )
  const sheet = `<worksheet xmlns="${office}/spreadsheetml/2006/main">${columns.length ? `<cols>${columns.join('')}</cols>` : ''}<sheetData>${data}</sheetData></worksheet>`
  const files = { ...frame, 'xl/worksheets/sheet1.xml': sheet }
  return zip(
    Object.fromEntries(Object.entries(files).map(([path, text]) => [path, declaration + text])),
  )
}

/** The same as an .xls file, for templates that people fill in with whatever they have. */
export async function oldWorkbook(rows: Rows): Promise<Uint8Array<ArrayBuffer>> {
  const { utils, write } = await import('@e965/xlsx')
  const sheet = utils.aoa_to_sheet(rows)
  sheet['!cols'] = widthsOf(rows).map((wch) => ({ wch }))
  const book = utils.book_new()
  utils.book_append_sheet(book, sheet, 'Sheet1')
  return new Uint8Array(write(book, { type: 'buffer', bookType: 'biff8' }))
}
