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
  /** Asks what is wished now, from the first page on. */
  ask(): Promise<void>
  /** Reads again what is shown. */
  load(): Promise<void>
  go(page: number): Promise<void>
}

/** Pages that are turned by hand, each in the place of the last one, which stays until the next has come. */
export function usePages<Row, Data, Wish extends object = object>(
  read: (asked: Wish & PageAsked) => Promise<Reply<Data>>,
  use: (data: Data) => { rows: Row[]; total: number },
  {
    wish = () => ({}) as Wish,
    size = pageRows,
  }: {
    /** What is asked for. It holds for all pages until `ask`. */
    wish?: () => Wish
    size?: number
  } = {},
): Pages<Row> {
  let wanted: Wish | undefined
  let asked = 1
  const { failed, load } = useReading(
    () => read({ ...(wanted ??= { ...wish() }), limit: size, offset: asked }),
    {
      onRead(data) {
        const { rows, total } = use(data)
        const pages = Math.ceil(total / size)
        // The last row of the last page was deleted.
        if (!rows.length && pages && asked > pages) return void table.go(pages)
        Object.assign(table, { rows, total, pages, page: asked, ready: true })
      },
    },
  )
  const table: Pages<Row> = reactive({
    rows: [] as Row[],
    total: 0,
    page: 1,
    pages: 0,
    ready: false,
    failed,
    chosen: '',
    ask() {
      wanted = undefined
      table.ready = false
      return table.go(1)
    },
    load: () => table.go(asked),
    async go(page: number) {
      asked = page
      await load()
      if (failed.value && table.ready) asked = table.page
    },
  }) as Pages<Row>
  return table
}
