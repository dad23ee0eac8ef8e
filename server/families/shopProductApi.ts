import { and, asc, eq, sql } from 'drizzle-orm'
import { shopProductApi } from '@contract/families/shopProductApi'
import { yuan } from '@contract/rules/money'
import { ownLists, type OwnList } from '@contract/rules/ownProducts'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../answer'
import { now } from '../clock'
import { shop, specImage } from '../db/schema'
import { figuresSince, incomeOf, periods } from '../domain/figures'
import { exportedProducts, ownProducts, seasonsOf } from '../domain/products/own'
import { ownCards, ownRanking, rank } from '../domain/products/ranking'
import { newId } from '../ids'

/** The tabs of the list of own products. */
const tabs = {
  published: { onShelf: true },
  sold: { sold: true },
  stock: {},
  off: { onShelf: false },
} as const satisfies Record<OwnList, object>

export default answer(shopProductApi, {
  async doGetPopularityProductList({ queryKey, ids }, { caller, db }) {
    if (!ids.length) return ownRanking(db, caller, queryKey)
    return { order: [], list: await ownCards(db, caller, ids) }
  },
  updatePopularityProductSorting: ({ list }, { caller, db }) => rank(db, caller.shopId, list),

  async doGetMyProductStockList(wish, { caller, db }) {
    const {
      queryIndex = ownLists.published,
      state,
      queryName,
      labelName,
      startTime,
      endTime,
      sort = '1',
    } = wish
    const tab = wordOf(ownLists, queryIndex)!
    const order = tab === 'stock' ? (['least', 'most'] as const) : (['newest', 'oldest'] as const)
    const list = await ownProducts(db, caller.shopId, {
      ...(state && { onShelf: state === '1' }),
      ...tabs[tab],
      text: queryName,
      labelName,
      startTime,
      endTime,
      order: order[sort === '1' ? 0 : 1],
      limit: wish.limit,
      offset: wish.offset,
    })
    return { list }
  },
  async doGetMyProductSeason(_, { caller, db }) {
    const names = await seasonsOf(db, caller.shopId)
    return { list: names.map((labelName) => ({ labelName })) }
  },
  async doGetProductIncome(_, { caller, db }) {
    const { userId } = caller
    const { all, mon, week, day } = (await figuresSince(db, [userId], periods()))(userId)
    return {
      incomeAll: yuan(incomeOf(all)),
      incomeMon: yuan(incomeOf(mon)),
      incomeWeek: yuan(incomeOf(week)),
      incomeDay: yuan(incomeOf(day)),
    }
  },
  async exportProduct(_, { caller, db }) {
    return { name: '商品', rows: await exportedProducts(db, caller.shopId) }
  },

  async doGetSpecsNameByUserId({ userId }, { caller, db }) {
    const owner = userId === caller.userId ? caller.shopId : userId
    const [names] = await db
      .select({ specsOne: shop.specsOne, specsTwo: shop.specsTwo })
      .from(shop)
      .where(eq(shop.userId, owner))
    return names ?? { specsOne: '颜色', specsTwo: '尺码' }
  },
  async updateSpecsName({ specsOne, specsTwo }, { caller, db }) {
    const names = {
      specsOne: specsOne ?? sql`${shop.specsOne}`,
      specsTwo: specsTwo ?? sql`${shop.specsTwo}`,
    }
    await db.update(shop).set(names).where(eq(shop.userId, caller.shopId))
  },
  async doGetSpecsImageTemplateList({ type }, { caller, db }) {
    const list = await db
      .select({ id: specImage.id, image: specImage.image })
      .from(specImage)
      .where(and(eq(specImage.userId, caller.shopId), eq(specImage.kind, type)))
      .orderBy(asc(specImage.id))
    return { list }
  },
  async addSpecsImageTemplate({ type, image }, { caller, db }) {
    await db
      .insert(specImage)
      .values({ id: newId(), userId: caller.shopId, kind: type, image, createTime: now() })
  },
  async deleteSpecsImageTemplate({ id }, { caller, db }) {
    await db.delete(specImage).where(and(eq(specImage.id, id), eq(specImage.userId, caller.shopId)))
  },
})
