import { and, eq } from 'drizzle-orm'
import { at } from '../../clock'
import { lowerStore, priceApplication, product, sku, staffMember } from '../../db/schema'
import { callerFor, type DemoStep } from '../../demo/world'
import { newId } from '../../ids'
import { arePaymentsPlayed } from '../../providers/paymentWays'
import { makeOrder } from '../orders/make'
import { payByProvider } from '../orders/pay'
import { confirmReceipt, shipParcels } from '../orders/ship'
import { bookPayment } from '../wallet/payments'

const asking = [
  ['苏苏爱逛街', '苏晓棠', '12000000002', '杭州市余杭区', '我想拿货,有实体店!', 0.3],
  ['顾先生', '顾明远', '12000000014', '苏州市姑苏区', '无实体店', 2],
] as const
/** The sales of the company's clerk: buyer, days ago, pieces. */
const sales = [
  ['苏苏爱逛街', 12, 2],
  ['顾先生', 4, 1],
  ['苏苏爱逛街', 0.4, 3],
] as const

/** A company with its clerk, a store that she has brought, and customers who want to see its prices. */
export const seed: DemoStep = async (db, world) => {
  const { idOf, daysAgo } = world
  const [companyId, staffId] = [idOf('云裳服饰总部'), idOf('云裳小雅')]
  await db.insert(staffMember).values({
    userId: staffId,
    companyId,
    name: 'A07 小雅',
    percent: '3',
    department: '客户部',
    dateEntry: '2026-03-01',
    createTime: daysAgo(300),
  })
  const store = { userId: idOf('云裳服饰杭州武林店'), companyId, staffId }
  await db.insert(lowerStore).values({ ...store, createTime: daysAgo(120) })
  await db.insert(priceApplication).values(
    asking.map(([who, name, phone, address, message, days]) => ({
      id: newId(),
      companyId,
      userId: idOf(who),
      createTime: daysAgo(days),
      name,
      phone,
      address,
      message,
    })),
  )
  // Paid through the stand-in for the providers.
  if (!arePaymentsPlayed()) return
  const goods = await db
    .select({ productId: product.id, skuId: sku.id, stock: sku.stock })
    .from(product)
    .innerJoin(sku, eq(sku.productId, product.id))
    .where(and(eq(product.ownerId, companyId), eq(product.spaceId, ''), eq(product.state, '1')))
    .orderBy(product.id, sku.id)
  const enough = goods.filter(({ stock }) => stock > 10)
  for (const [nth, [who, days, num]] of sales.entries()) {
    const one = enough[nth * 5]
    if (!one) return
    const buyer = await callerFor(db, world, who)
    const wanted = [{ productId: one.productId, skuId: one.skuId, num }]
    const orderId = await at(daysAgo(days), () => makeOrder(db, buyer, wanted, { staffId }))
    await at(daysAgo(days), async () => {
      const wish = { orderId, remark: '', payPassword: '' }
      await bookPayment(db, await payByProvider(db, buyer, wish, 'wechat'))
    })
    if (days < 1) continue
    const label = { logisticsCode: 'shunfeng', logisticsCompany: '顺丰速运' }
    const logisticsNumber = `SF13${orderId.slice(-9)}`
    const company = await callerFor(db, world, '云裳服饰总部')
    await at(daysAgo(days - 0.5), () =>
      shipParcels(db, company, orderId, undefined, { ...label, logisticsNumber }),
    )
    if (days > 7) await at(daysAgo(days - 4), () => confirmReceipt(db, buyer, orderId))
  }
}
