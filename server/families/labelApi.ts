/*
 * Answers the operations on a shop's categories and on its library of colours, sizes and
 * watermarks. Categories and shop sizes are read for the userId in the request, while changes go
 * to the caller's own shop. Names are trimmed here, before the domain functions see them. Library
 * entries are deleted here directly, the other changes are left to the domain.
 */
import { and, eq } from 'drizzle-orm'
import { labelApi } from '@contract/families/labelApi'
import { answer } from '../answer'
import { libraryColor, librarySize, libraryWatermark } from '../db/schema'
import { albumSizes } from '../domain/album/lists'
import * as categories from '../domain/products/categories'
import { sizesOf } from '../domain/products/sizes'
import * as library from '../domain/products/library'
import { refuse } from '../refusal'

/** Staff work on the categories, colours and sizes of their company's shop. */
export default answer(labelApi, {
  async doGetLabelList({ userId }, { db }) {
    return { labelList: await categories.categoryTree(db, userId) }
  },
  async doGetShopSize({ userId }, { db }) {
    return { list: await sizesOf(db, userId) }
  },
  // labelLevel decides, not parentId: level '2' is refused without a parent, and with level '1' a
  // parentId that was sent is dropped.
  async addLabel({ labelName, labelLevel, parentId, image }, { caller, db }) {
    if (labelLevel === '2' && !parentId) refuse('请先选择一级分类')
    await categories.addCategory(db, caller.shopId, {
      name: labelName.trim(),
      image,
      parentId: labelLevel === '2' ? parentId! : '',
    })
  },
  // When only the image is sent, the name stays undefined, which leaves the stored name as it is.
  async updateLabel({ labelId, labelName, image }, { caller, db }) {
    await categories.changeCategory(db, caller.shopId, labelId, { name: labelName?.trim(), image })
  },
  async deleteLabel({ labelId }, { caller, db }) {
    await categories.deleteCategory(db, caller.shopId, labelId)
  },
  async updateSortingById({ labelId, newSorting }, { caller, db }) {
    await categories.moveCategory(db, caller.shopId, labelId, newSorting)
  },

  async doGetColorAndSize(_, { caller, db }) {
    return library.libraryOf(db, caller.shopId)
  },
  async addUserColor({ color }, { caller, db }) {
    await library.saveColour(db, caller.shopId, color.trim())
  },
  // Shares saveColour with adding; the id as last argument makes it a change.
  async updateUserColor({ colorId, color }, { caller, db }) {
    await library.saveColour(db, caller.shopId, color.trim(), colorId)
  },
  // The condition on the owner keeps a foreign id from matching: nothing is deleted and no error
  // is raised. Sizes and watermarks follow the same pattern.
  async deleteUserColor({ colorId }, { caller, db }) {
    await db
      .delete(libraryColor)
      .where(and(eq(libraryColor.id, colorId), eq(libraryColor.userId, caller.shopId)))
  },
  // Only type '2' keeps the sizeTotal it was sent, or 1 if there was none; type '1' with sizeTotal
  // 5 is saved with 1 piece.
  async addUserSize({ size, type = '1', sizeTotal = 1 }, { caller, db }) {
    const pieces = type === '2' ? sizeTotal : 1
    await library.saveSize(db, caller.shopId, { name: size.trim(), kind: type, pieces })
  },
  // The same rule as for adding, so changing a size from '2' to '1' sets its pieces back to 1.
  async updateUserSize({ sizeId, size, sizeType, sizeTotal = 1 }, { caller, db }) {
    const pieces = sizeType === '2' ? sizeTotal : 1
    await library.saveSize(db, caller.shopId, { name: size.trim(), kind: sizeType, pieces }, sizeId)
  },
  async deleteUserSize({ sizeId }, { caller, db }) {
    await db
      .delete(librarySize)
      .where(and(eq(librarySize.id, sizeId), eq(librarySize.userId, caller.shopId)))
  },

  doGetAlbumSizeAndColor: ({ userId }, { caller, db }) => albumSizes(db, caller, userId),
  async doGetUserWatermarkList(page, { caller, db }) {
    return { list: await library.watermarksOf(db, caller.shopId, page) }
  },
  addUserWatermark: (watermark, { caller, db }) =>
    library.keepWatermark(db, caller.shopId, watermark),
  async deleteUserWatermark({ id }, { caller, db }) {
    await db
      .delete(libraryWatermark)
      .where(and(eq(libraryWatermark.id, id), eq(libraryWatermark.userId, caller.shopId)))
  },
})
