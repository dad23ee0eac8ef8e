import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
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
    const counted = zipped ? await unpacked(file) : file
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

async function unpacked(file: Buffer) {
  const parts = await unzip(file, 50 * megabyte)
  return zip(Object.fromEntries(parts.filter(([name]) => isRead.test(name))), 0)
}

/** Numbers and dates become the texts that people see; far empty columns are somebody's slip. */
const work = `
const { parentPort, workerData } = require('node:worker_threads')
const { library, file, rows } = workerData
const { read } = require(library)
const book = read(file, { dense: true, sheetRows: rows, cellDates: true, cellFormula: false, cellHTML: false })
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
