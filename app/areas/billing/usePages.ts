import { reactive } from 'vue'
import { failureOf } from '@/server/reading'
import { succeeded, type Reply } from '@/server/request'

export const pageRows = 50

export interface Pages<Row> {
  rows: Row[]
  page: number
  /** How many there are. */
  pages: number
  /** Something has come. */
  ready: boolean
  failed: boolean | string
  /** The row that was tapped. */
  chosen: string
  load(): Promise<void>
  go(page: number): Promise<void>
}

/** The pages of a table. What was asked last counts; rows stay until others have come. */
export function usePages<Row, Data>(
  read: (page: { limit: number; offset: number }) => Promise<Reply<Data>>,
  use: (data: Data) => { rows: Row[]; total: number },
): Pages<Row> {
  let question = 0
  const table = reactive({
    rows: [] as Row[],
    page: 1,
    pages: 0,
    ready: false,
    failed: false as boolean | string,
    chosen: '',
    async load(): Promise<void> {
      const asked = ++question
      table.failed = false
      const reply = await read({ limit: pageRows, offset: table.page })
      if (asked !== question) return
      if (!succeeded(reply)) return void (table.failed = failureOf(reply))
      const { rows, total } = use(reply.data)
      const pages = Math.ceil(total / pageRows)
      // The last row of the last page was deleted.
      if (!rows.length && pages && table.page > pages) return table.go(pages)
      Object.assign(table, { rows, pages, ready: true })
    },
    go(page: number): Promise<void> {
      table.page = page
      return table.load()
    },
  })
  return table as Pages<Row>
}
