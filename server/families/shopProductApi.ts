import { and, asc, eq } from 'drizzle-orm'
import { shopProductApi } from '@contract/families/shopProductApi'
import { answer } from '../answer'
import { now } from '../clock'
import { shop, specImage } from '../db/schema'
import { newId } from '../ids'

export default answer(shopProductApi, {
  async doGetSpecsNameByUserId({ userId }, { caller, db }) {
    const owner = userId === caller.userId ? caller.shopId : userId
    const [names] = await db
      .select({ specsOne: shop.specsOne, specsTwo: shop.specsTwo })
      .from(shop)
      .where(eq(shop.userId, owner))
    return names ?? { specsOne: '颜色', specsTwo: '尺码' }
  },
  async updateSpecsName({ specsOne, specsTwo }, { caller, db }) {
    await db.update(shop).set({ specsOne, specsTwo }).where(eq(shop.userId, caller.shopId))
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
