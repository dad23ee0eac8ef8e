import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
import { sum } from '@contract/rules/sum'
import { costly } from '../media/costly'
import { Refusal, refuse } from '../refusal'
import { unzip, zip } from './zip'

const megabyte = 1024 * 1024
const unreadable = '表格无法读取，请另存为 .xlsx 后再试'

/**
 * The rows of the first sheet as texts, from an .xls or .xlsx file that somebody sent. Refuses what is
 * no spreadsheet, is damaged, or has more than `most` rows.
 *
 * Some damaged files keep the library busy for ever, and small ones can fill the memory: so it works
 * beside this thread, within limits, and gets nothing to unpack that wasn't unpacked and counted here.
 */
export async function readSpreadsheet(file: Buffer, { most = 5000, seconds = 10 } = {}) {
  const start = file.toString('latin1', 0, 4)
  const zipped = start === 'PK\x03\x04'
  if (!zipped && start !== '\xd0\xcf\x11\xe0') refuse('请选择 .xls 或 .xlsx 表格')
  if (file.length > 10 * megabyte) refuse('表格不能超过10MB')
  const rows = await costly(async () => {
    const counted = zipped ? await unpacked(file, most + 1) : file
    return readAside(counted, most + 1, seconds)
  }).catch((error) => {
    if (error instanceof Refusal) throw error
    return refuse(unreadable)
  })
  if (rows.length > most) refuse(`表格不能超过${most}行`)
  return rows
}

/** Pictures aren't read, and neither are archives inside of the archive. */
const isRead = /\.(xml|rels|bin)$/i
const isSheet = /^xl\/worksheets\//i

/**
 * The archive anew, with only what is read of it. The library takes ten times the memory of what it gets,
 * so whole columns that were coloured to the end and a year of other sheets aren't for it.
 */
async function unpacked(file: Buffer, rows: number) {
  const parts = await unzip(file, 50 * megabyte)
  const first = firstSheet(new Map(parts))
  const read = parts.flatMap(([name, part]) => {
    if (!isRead.test(name) || (first && isSheet.test(name) && name !== first)) return []
    return [[name, name === first ? firstRows(part, rows) : part] as const]
  })
  // Texts that cells share take the library twice as much.
  const weights = read.map(([name, { length }]) => (/strings/i.test(name) ? 2 : 1) * length)
  if (sum(weights) > 24 * megabyte) refuse('表格内容过多，请删去不需要的内容后再试')
  return zip(Object.fromEntries(read), 0)
}

/** The name of the first sheet's part; "" where the workbook is written in another way. */
function firstSheet(parts: Map<string, Buffer>) {
  const text = (name: string) => parts.get(name)?.toString() ?? ''
  const [, id] = /<(?:\w+:)?sheet\s[^>]*?\w:id="([^"]+)"/.exec(text('xl/workbook.xml')) ?? []
  const links = text('xl/_rels/workbook.xml.rels').match(/<(?:\w+:)?Relationship\s[^>]*>/g) ?? []
  const link = links.find((one) => one.includes(` Id="${id}"`)) ?? ''
  const [, target = ''] = / Target="(?:\/xl\/)?([^"]+)"/.exec(link) ?? []
  return parts.has(`xl/${target}`) ? `xl/${target}` : ''
}

function firstRows(sheet: Buffer, rows: number) {
  let count = 0
  // Marks are the same in each encoding that has one byte for a letter.
  for (const { 1: prefix, index } of sheet.toString('latin1').matchAll(/<(\w+:)?row[\s>]/g))
    if (++count > rows) {
      const end = ['sheetData', 'worksheet'].map((name) => `</${prefix ?? ''}${name}>`)
      return Buffer.concat([sheet.subarray(0, index), Buffer.from(end.join(''))])
    }
  return sheet
}

/** Numbers and dates become the texts that people see; far empty columns are somebody's slip. */
const work = `
const { parentPort, workerData } = require('node:worker_threads')
const { library, file, rows } = workerData
const { read } = require(library)
const book = read(file, { dense: true, sheets: 0, cellText: false, sheetRows: rows, cellDates: true, cellFormula: false, cellHTML: false })
const textOf = (cell) => {
  if (!cell || cell.t === 'e' || cell.t === 'z' || cell.v == null) return ''
  if (cell.v instanceof Date) return cell.v.toISOString().slice(0, 19).replace('T', ' ').replace(' 00:00:00', '')
  if (typeof cell.v === 'number' && !Number.isInteger(cell.v)) return String(+cell.v.toPrecision(15))
  return String(cell.v).trim()
}
const data = book.Sheets[book.SheetNames[0]]?.['!data'] ?? []
const texts = Array.from(data, (row) => Array.from((row ?? []).slice(0, 100), textOf))
while (texts.length && !texts.at(-1).some(Boolean)) texts.pop()
parentPort.postMessage(texts)
`

function readAside(file: Uint8Array, rows: number, seconds: number) {
  const library = createRequire(import.meta.url).resolve('@e965/xlsx')
  const worker = new Worker(work, {
    eval: true,
    workerData: { library, file, rows },
    resourceLimits: { maxOldGenerationSizeMb: 256 },
    stdout: true,
    stderr: true,
  })
  return new Promise<string[][]>((done, fail) => {
    const late = setTimeout(() => fail(new Error('too slow')), seconds * 1000)
    worker.once('message', done)
    worker.once('error', fail)
    worker.once('exit', () => {
      clearTimeout(late)
      fail(new Error('ended'))
    })
  }).finally(() => worker.terminate())
}
