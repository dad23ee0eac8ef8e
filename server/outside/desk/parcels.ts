/*
 * Plays the courier by hand: lists parcels whose trace is in the stage `played` and moves one a
 * step further at a tap. The button carries `code` and `number`, which `moveParcel` needs together
 * to find the parcel.
 */
import { and, asc, eq } from 'drizzle-orm'
import { courierTrace } from '../../db/schema'
import { courierName } from '../../domain/orders/couriers'
import { moveParcel } from '../../domain/orders/playedCouriers'
import { foundIn, longList } from './list'
import { action, table, unbroken, type DeskPage } from './parts'

/** Stands for the couriers, who are otherwise slow on purpose. */
export const parcels: DeskPage = {
  path: 'parcels',
  title: '快递',
  show: (db, query) =>
    longList(query, {
      searched: '快递编号',
      // Number and code settle the order among equal times; without them a parcel could appear on
      // two pages or on none. Postgres sorts nulls last, so parcels without a next step come at
      // the end.
      read: ({ search, limit, offset }) =>
        db
          .select()
          .from(courierTrace)
          .where(and(eq(courierTrace.stage, 'played'), foundIn([courierTrace.number], search)))
          .orderBy(asc(courierTrace.nextTime), asc(courierTrace.number), asc(courierTrace.code))
          .limit(limit)
          .offset(offset),
      // A parcel without entries reads as waiting for pickup, and one without `nextTime` gets no
      // button.
      show: (rows) =>
        table(
          ['快递公司', '快递编号', '最新物流', '时间', ''],
          rows.map(({ code, number, entries, nextTime }) => [
            courierName(code),
            number,
            entries[0]?.context ?? '等待揽收',
            unbroken(entries[0]?.time ?? ''),
            nextTime ? action('parcels', 'move', '下一步', { code, number }, { main: true }) : '',
          ]),
          '还没有寄出的包裹',
        ),
    }),
  actions: {
    async move(db, { code = '', number = '' }) {
      await moveParcel(db, code, number, true)
      return '物流已更新'
    },
  },
}
