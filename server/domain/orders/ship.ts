import { eq } from 'drizzle-orm'
import { missing } from '@contract/rules/needs'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { mallOrder } from '../../db/schema'
import { refuse } from '../../refusal'
import { releaseMoney } from '../wallet/wallet'
import { dropAddressChanges } from './addressChanges'
import {
  itemsOf,
  orderOfBuyer,
  orderOfSupplier,
  packagesOf,
  stepOrder,
  stepPackages,
} from './order'

interface ParcelLabel {
  logisticsCode: string
  logisticsCompany: string
  logisticsNumber: string
}

/** The order counts as shipped from its first parcel on. */
export async function shipPackages(
  db: Db,
  caller: Caller,
  orderId: string,
  packageId: string | undefined,
  label: ParcelLabel,
) {
  if (missing('parcel', label)) refuse(missing('parcel', label))
  const { order, packages } = await orderOfSupplier(db, caller, orderId, packageId)
  const ids = new Set(packages.map(({ id }) => id))
  const items = (await itemsOf(db, orderId)).filter(({ packageId }) => ids.has(packageId))
  if (items.some(({ refundState }) => refundState === '2')) refuse('有商品正在申请退款，请先处理')
  const deliveryTime = now()
  await stepPackages(db, packages, 'ship', { ...label, deliveryTime })
  if (order.status === '2') await stepOrder(db, order, 'ship', { deliveryTime })
  else await db.update(mallOrder).set({ deliveryTime }).where(eq(mallOrder.id, orderId))
  await dropAddressChanges(db, orderId)
}

export async function correctParcel(
  db: Db,
  caller: Caller,
  orderId: string,
  packageId: string | undefined,
  { logisticsCode, logisticsNumber }: Pick<ParcelLabel, 'logisticsCode' | 'logisticsNumber'>,
) {
  if (!logisticsNumber.trim()) refuse('请输入快递编号')
  const { packages } = await orderOfSupplier(db, caller, orderId, packageId)
  await stepPackages(db, packages, 'correctParcel', { logisticsCode, logisticsNumber })
}

/** The buyer has everything: the money goes to its people. */
export async function confirmReceipt(db: Db, caller: Caller, orderId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  const open = (await packagesOf(db, orderId)).filter(({ state }) => state !== '7')
  if (order.status === '3' && open.some(({ state }) => state === '2'))
    refuse('还有商品未发货，暂不能确认收货')
  await stepOrder(db, order, 'receive', { receivingTime: now() })
  await stepPackages(db, open, 'receive')
  await releaseMoney(db, orderId)
}
