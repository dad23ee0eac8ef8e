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
import { needs } from '../rules/needs'

/** A place for goods apart from the album and the mall front. */
export interface SpaceAlbum {
  spaceAlbumId: string
  cover: string
  albumName: string
  introduce: string
  /** How many pictures its goods show. */
  imageNum: number
  /** "0" public, "1" private, "2" for who answers the question. */
  jurisdiction: SpaceKind
  question: string
}
export type SpaceKind = '0' | '1' | '2'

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
  /** What the viewer may know; nothing of what they can't buy. */
  priceList: PostPriceLine[]
  /** "1", or "2" on top. */
  state: string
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
  jurisdiction: oneOf('0', '1', '2'),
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
  }),
  addSpaceAlbum: post({ ...form, spaceAlbumId: text(40) }, undefined, {
    right: 'manage',
    once: true,
  }),
  updateSpaceAlbum: post({ ...form, spaceAlbumId: id }),
  deleteSpaceAlbum: post({ userId: me, spaceAlbumId: id }, undefined, { forgets: 'addSpaceAlbum' }),
  updateSorting: postJson({ userId: me, list: list(record({ id, sorting: int() })) }),
  updateShareState: post({ spaceAlbumId: id, openShare: flag }),

  /** `sort`: "1" the newest first, "2" the oldest. */
  doGetSpaceProductList: get(
    {
      userId: me,
      spaceAlbumId: id,
      sort: optional(oneOf('1', '2')),
      queryKey: text(200),
      ...paging,
    },
    answers<{ list: SpaceProduct[]; createUserId: string }>(),
  ),
  deleteSpaceAlbumProduct: post({ userId: me, productId: id }),
  batchDeleteSpaceAlbumProduct: postJson({ userId: me, ids: ids() }),
  /** Goods of another space ("1"), or of the own mall front ("2"), into an own space. */
  moveSpaceAlbumProduct: postJson({
    userId: me,
    targetAlbumId: id,
    type: oneOf('1', '2'),
    ids: ids(),
  }),
  /** Onto the mall front too; `isHide`: their prices are hidden from visitors there. */
  moveSpaceAlbumToShop: postJson({ userId: me, isHide: flag, list: ids() }, undefined, {
    right: 'publish',
  }),

  /** Whether the caller has answered the question already. */
  doGetHistoricalLanding: get({ userId: me, spaceAlbumId: id }, answers<{ isLogin: boolean }>()),
  passwordVerification: post(
    { userId: me, spaceAlbumId: id, answer: needed(100, '请先输入答案') },
    answers<{ result: boolean }>(),
  ),
  /** Who was there, all ("1") or those on the blacklist ("2"). */
  doGetSpaceAlbumVisitorList: get(
    { userId: me, spaceAlbumId: id, type: oneOf('1', '2'), ...paging },
    answers<{ list: SpaceVisitor[] }>(),
  ),
  addBlacklist: post(guest),
  deleteBlacklist: post(guest),
}
