import { id, int, me, needed, oneOf, optional, paging, picture, text } from '../fields'
import { answers, get, post } from '../operation'
import { needs } from '../rules/needs'
import { watermarkKinds, type PlacedWatermark } from '../rules/watermark'

/** A node of a shop's two-level category tree; goods and posts are filed under the second level. */
export interface CategoryLabel {
  labelId: string
  labelName: string
  /** Its place among its siblings, from 1. */
  sorting: number
  image: string
  /** The categories of a first-level group; empty for a category. */
  labelList: CategoryLabel[]
}

export interface LibraryColor {
  colorId: string
  color: string
}
interface LibrarySize {
  sizeId: string
  size: string
  sizeTotal: number
}
/** The colours and sizes from which a seller chooses. */
export interface ColorSizeLibrary {
  colorList: LibraryColor[]
  sizeList: LibrarySize[]
  /** Whole-set packs. */
  sizeListLM: LibrarySize[]
}

/** The sizes by which an album can be filtered. */
export interface AlbumSizes {
  sizeList: string[]
  /** Whole-set packs. */
  sizeListLM: string[]
}

/** A watermark that is kept to be used again. */
export interface LibraryWatermark {
  id: string
  type: PlacedWatermark['type']
  /** The text, the address of the picture, or what the code says. */
  content: string
  /** Six digits without "#". */
  color: string
  size: string
  shadow: string
  transparency: string
  rotate: string
}

const categoryName = needed(50, '请输入分类名称')
const colorName = needed(10, needs.colour.color)
const sizeName = needed(16, needs.size.size)

const arranging = { right: 'categories' } as const

export const labelApi = {
  /** The tree of any user; the album and the mall show it to visitors. */
  doGetLabelList: get({ userId: id }, answers<{ labelList: CategoryLabel[] }>(), { open: true }),
  /** The sizes of a shop's mall goods, for filters. */
  doGetShopSize: get({ userId: id }, answers<{ list: string[] }>()),
  /** The sizes of the posts that the caller may see in somebody's album. */
  doGetAlbumSizeAndColor: get({ userId: id }, answers<AlbumSizes>()),
  addLabel: post(
    {
      userId: me,
      labelName: categoryName,
      labelLevel: oneOf('1', '2'),
      parentId: optional(id),
      image: picture(),
    },
    undefined,
    { ...arranging, once: true },
  ),
  /** What isn't sent stays as it is. */
  updateLabel: post(
    { userId: me, labelId: id, labelName: optional(categoryName), image: optional(picture()) },
    undefined,
    arranging,
  ),
  deleteLabel: post({ userId: me, labelId: id }, undefined, {
    ...arranging,
    once: true,
    forgets: 'addLabel',
  }),
  /** Moves a node among its siblings, counted from 1. */
  updateSortingById: post({ userId: me, labelId: id, newSorting: int(1) }, undefined, arranging),

  doGetColorAndSize: get({ userId: me }, answers<ColorSizeLibrary>()),
  addUserColor: post({ userId: me, color: colorName }, undefined, { once: true }),
  updateUserColor: post({ userId: me, colorId: id, color: colorName }),
  deleteUserColor: post({ userId: me, colorId: id }, undefined, { forgets: 'addUserColor' }),
  addUserSize: post(
    {
      userId: me,
      size: sizeName,
      type: optional(oneOf('1', '2')),
      sizeTotal: optional(int(1, 99999)),
    },
    undefined,
    { once: true },
  ),
  updateUserSize: post({
    userId: me,
    sizeId: id,
    size: sizeName,
    sizeType: oneOf('1', '2'),
    sizeTotal: optional(int(1, 99999)),
  }),
  deleteUserSize: post({ userId: me, sizeId: id }, undefined, { forgets: 'addUserSize' }),

  doGetUserWatermarkList: get({ userId: me, ...paging }, answers<{ list: LibraryWatermark[] }>()),
  addUserWatermark: post(
    {
      userId: me,
      type: oneOf(...Object.values(watermarkKinds)),
      content: text(1000),
      size: optional(int(1, 100)),
      color: text(7),
      shadow: optional(int(0, 100)),
      transparency: optional(int(0, 100)),
      rotate: optional(int(0, 360)),
    },
    undefined,
    { once: true },
  ),
  deleteUserWatermark: post({ userId: me, id }, undefined, { forgets: 'addUserWatermark' }),
}
