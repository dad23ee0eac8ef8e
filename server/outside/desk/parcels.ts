import { and, desc, eq } from 'drizzle-orm'
import { orderStages, statesIn } from '@contract/rules/orderStages'
import { timeText } from '../../clock'
import { isOneOf } from '../../db/lists'
import { courierTrace, orderParcel } from '../../db/schema'
import { moveParcel } from '../../domain/orders/couriers'
import { action, table, type DeskPage } from './parts'

/** Stands for the couriers, who are otherwise slow on purpose. */
export const parcels: DeskPage = {
  path: 'parcels',
  title: '快递',
  async show(db) {
    const rows = await db
      .select({
        code: courierTrace.code,
        number: courierTrace.number,
        entries: courierTrace.entries,
        nextTime: courierTrace.nextTime,
        company: orderParcel.logisticsCompany,
        sent: orderParcel.deliveryTime,
      })
      .from(orderParcel)
      .innerJoin(
        courierTrace,
        and(
          eq(courierTrace.code, orderParcel.logisticsCode),
          eq(courierTrace.number, orderParcel.logisticsNumber),
        ),
      )
      .where(isOneOf(orderParcel.state, statesIn(orderStages, 'travelling', 'received')))
      .orderBy(desc(orderParcel.deliveryTime))
      .limit(100)
    return table(
      ['快递公司', '快递编号', '发货时间', '最新物流', ''],
      rows.map(({ code, number, entries, nextTime, company, sent }) => [
        company,
        number,
        timeText(sent),
        entries[0]?.context ?? '等待揽收',
        nextTime ? action('parcels', 'move', '下一步', { code, number }, { main: true }) : '',
      ]),
      '还没有寄出的包裹',
    )
  },
  actions: {
    async move(db, { code = '', number = '' }) {
      await moveParcel(db, code, number, true)
      return '物流已更新'
    },
  },
}
