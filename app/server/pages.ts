import { reactive } from 'vue'
import { useReading } from './reading'
import type { PageAsked } from './pagedList'
import type { Reply } from './request'

export const pageRows = 50

export interface Pages<Row> {
  rows: Row[]
  /** How many rows there are on all pages. */
  total: number
  page: number
  pages: number
  /** Something has come. */
  ready: boolean
  failed: boolean | string
  /** The row that was tapped. */
  chosen: string
  load(): Promise<void>
  go(page: number): Promise<void>
}

/** Pages that are turned by hand, each in the place of the last one; rows stay until others have come. */
export function usePages<Row, Data>(
  read: (page: PageAsked) => Promise<Reply<Data>>,
  use: (data: Data) => { rows: Row[]; total: number },
  size = pageRows,
): Pages<Row> {
  const { failed, load } = useReading(() => read({ limit: size, offset: table.page }), {
    onRead(data) {
      const { rows, total } = use(data)
      const pages = Math.ceil(total / size)
      // The last row of the last page was deleted.
      if (!rows.length && pages && table.page > pages) return void table.go(pages)
      Object.assign(table, { rows, total, pages, ready: true })
    },
  })
  const table: Pages<Row> = reactive({
    rows: [] as Row[],
    total: 0,
    page: 1,
    pages: 0,
    ready: false,
    failed,
    chosen: '',
    load: async () => void (await load()),
    go(page: number) {
      table.page = page
      return table.load()
    },
  }) as Pages<Row>
  return table
}
