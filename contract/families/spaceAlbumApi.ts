import {
  flag,
  id,
  ids,
  int,
  list,
  me,
  needed,
  oneOf,
  optional,
  paging,
  picture,
  record,
  text,
} from '../fields'
import { answers, get, post, postJson } from '../operation'
import type { PostPriceLine } from './productAlbumApi'
import { leavesFront } from './shoppingMall/manage'
import { needs } from '../rules/needs'
import type { ShelfCode } from '../rules/shelf'
import { goodsOrders, goodsSources, guestKinds, spaceKinds, type SpaceCode } from '../rules/space'

/** A place for goods apart from the album and the mall front. */
export interface SpaceAlbum {
  spaceAlbumId: string
  cover: string
  albumName: string
  introduce: string
  /** The number of pictures of its goods. */
  imageNum: number
  jurisdiction: SpaceCode
  question: string
}

export interface SpaceDetail extends SpaceAlbum {
  /** For its owner alone. */
  answer: string
  /** "1": visitors may keep and share its goods. */
  openShare: '0' | '1'
  /** The owner's. */
  name: string
  createUserId: string
}

/** Goods in a space, under the id that they have there, for mall and album reads alike. */
export interface SpaceProduct {
  id: string
  shopProductId: string
  content: string
  mainImage: string
  imageList: string[]
  video: string
  /** The prices that the viewer may know; none of goods that they can't buy. */
  priceList: PostPriceLine[]
  state: Exclude<ShelfCode, '0'>
  createTime: string
  mon: string
  day: string
}

export interface SpaceVisitor {
  userId: string
  head: string
  name: string
  /** Their own new posts, and how often they are visited. */
  newTop: number
  popularity: number
  /** Of the last visit. */
  time: string
  /** 0 may come, 1 is on the blacklist. */
  isEnter: 0 | 1
}

const form = {
  userId: me,
  cover: picture(needs.space.cover),
  albumName: needed(15, needs.space.name),
  introduce: text(20),
  jurisdiction: oneOf(...Object.values(spaceKinds)),
  question: text(100),
  answer: text(100),
}
const guest = { userId: me, spaceAlbumId: id, friendId: id }

export const spaceAlbumApi = {
  /** The spaces of `friendId`, by default the caller's own, with what all of them hold. */
  doGetUserSpaceAlbumList: get(
    { userId: me, friendId: optional(id) },
    answers<{ spaceNum: number; imageNum: number; videoNum: number; list: SpaceAlbum[] }>(),
  ),
  /** Counts as a visit. */
  doGetSpaceAlbumInfo: get({ userId: me, spaceAlbumId: id }, answers<SpaceDetail>(), {
    writes: true,
    moving: ['imageNum', 'openShare', 'name'],
  }),
  addSpaceAlbum: post({ ...form, spaceAlbumId: text(40) }, undefined, {
    right: 'manage',
    once: true,
  }),
  updateSpaceAlbum: post({ ...form, spaceAlbumId: id }, undefined, {
    edits: 'doGetSpaceAlbumInfo',
  }),
  deleteSpaceAlbum: post({ userId: me, spaceAlbumId: id }, undefined, {
    once: true,
    forgets: 'addSpaceAlbum',
  }),
  updateSorting: postJson({ userId: me, list: list(record({ id, sorting: int() })) }),
  updateShareState: post({ spaceAlbumId: id, openShare: flag }),

  doGetSpaceProductList: get(
    {
      userId: me,
      spaceAlbumId: id,
      sort: optional(oneOf(...Object.values(goodsOrders))),
      queryKey: text(200),
      ...paging,
    },
    answers<{ list: SpaceProduct[]; createUserId: string }>(),
  ),
  deleteSpaceAlbumProduct: post({ userId: me, productId: id }, undefined, { once: true }),
  batchDeleteSpaceAlbumProduct: postJson({ userId: me, ids: ids() }, undefined, { once: true }),
  /** Brings goods of another space, or of the own mall front, into an own space. */
  moveSpaceAlbumProduct: postJson({
    userId: me,
    targetAlbumId: id,
    type: oneOf(...Object.values(goodsSources)),
    ids: ids(),
  }),
  /** Onto the mall front too; `isHide`: their prices are hidden from visitors there. */
  moveSpaceAlbumToShop: postJson({ userId: me, isHide: flag, list: ids() }, undefined, {
    right: 'publish',
    forgets: leavesFront,
  }),

  /** The caller may have answered the question already. */
  doGetHistoricalLanding: get({ userId: me, spaceAlbumId: id }, answers<{ isLogin: boolean }>()),
  passwordVerification: post(
    { userId: me, spaceAlbumId: id, answer: needed(100, '请先输入答案') },
    answers<{ result: boolean }>(),
  ),
  doGetSpaceAlbumVisitorList: get(
    { userId: me, spaceAlbumId: id, type: oneOf(...Object.values(guestKinds)), ...paging },
    answers<{ list: SpaceVisitor[] }>(),
  ),
  addBlacklist: post(guest),
  deleteBlacklist: post(guest),
}
