import { productAlbumApi } from '@contract/families/productAlbumApi'
import type { Received } from '@contract/fields'
import {
  postTabs,
  daysOfPeriod,
  markings,
  remarkKinds,
  shownMedia,
  shownPeriods,
} from '@contract/rules/album'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../answer'
import { idsOf } from '../db/lists'
import { lastChoice, newDays } from '../domain/people/audiences'
import { postEditRecord } from '../domain/album/editRecord'
import { collect } from '../domain/album/favourites'
import * as lists from '../domain/album/lists'
import { alreadyListed, isOnFront } from '../domain/album/onMall'
import { freeCode, permittedGroups } from '../domain/album/own'
import { postFor, postRecord, postRows } from '../domain/album/posts'
import { deletePost, editPost, publishPost, shelvePost } from '../domain/album/publishing'
import { buyDetail, specDetail } from '../domain/album/spec'
import { addComment, commentsOf, likePost } from '../domain/album/talk'
import { bringInto } from '../domain/teams/posts'
import { putInto } from '../domain/spaces/goods'
import { ownSpace } from '../domain/spaces/spaces'
import { refuse } from '../refusal'
import { nobody } from '../sessions'

type AlbumQuery = Received<typeof productAlbumApi.doGetUseProductAlbumList.fields>

/** A tab and a filter narrow the same list. */
function mediumAsked({ albumType, imageType }: AlbumQuery) {
  if (albumType === postTabs.films || imageType === shownMedia.films) return 'videos'
  return imageType === shownMedia.pictures ? 'pictures' : undefined
}
function daysAsked({ albumType, queryTimeType = shownPeriods.all }: AlbumQuery) {
  const days = daysOfPeriod[wordOf(shownPeriods, queryTimeType)!]
  return days ?? (albumType === postTabs.recent ? newDays : undefined)
}

export default answer(productAlbumApi, {
  async doGetUseProductAlbumList(fields, { caller, db }) {
    const { friendUserId: ownerId = caller.userId, queryName, sizeName, limit, offset } = fields
    const viewer = fields.forEverybody ? nobody : caller
    const top = await lists.albumTop(db, viewer, ownerId)
    const page = await lists.pageOfPosts(db, viewer, ownerId, {
      limit,
      offset,
      after: fields.after,
      text: queryName,
      size: sizeName,
      only: mediumAsked(fields),
      days: daysAsked(fields),
      categories: await lists.categoriesAsked(db, ownerId, fields),
    })
    return {
      list: await postRows(db, viewer, idsOf(page)),
      userName: top.name,
      head: top.head,
      newNum: top.new,
      popularity: top.popularity,
    }
  },
  async doGetUserImageList({ friendId, queryLabel, labelIds, ...page }, { caller, db }) {
    const ownerId = friendId ?? caller.userId
    const categories = await lists.categoriesAsked(db, ownerId, { labelIds, twoLabel: queryLabel })
    return { list: await lists.gallery(db, caller, ownerId, { ...page, categories }) }
  },
  doGetUserAlbumTopInfo: ({ friendUserId }, { caller, db }) =>
    lists.albumTop(db, caller, friendUserId ?? caller.userId),
  async doGetRemovalOfProducts(page, { caller, db }) {
    const wish = { ...page, removed: true }
    const removed = await lists.pageOfPosts(db, caller, caller.userId, wish)
    return { list: await postRows(db, caller, idsOf(removed)) }
  },

  async doGetProductAlbumDetailByApp({ productAlbumId }, { caller, db }) {
    return postRecord(await postFor(db, caller, productAlbumId), caller)
  },
  async doGetProductAlbumDetail2({ productAlbumId, mall }, { caller, db }) {
    if (mall && (await isOnFront(db, caller, productAlbumId))) refuse(alreadyListed)
    return specDetail(db, caller, productAlbumId)
  },
  doGetProductDetail: ({ productId }, { caller, db }) => buyDetail(db, caller, productId),
  async doGetProductJurisdictionPeopleList({ productId }, { caller, db }) {
    return { list: await permittedGroups(db, caller, productId) }
  },

  async doGetCommentsInfoByProductId({ productId, ...page }, { caller, db }) {
    return { list: await commentsOf(db, caller, productId, page) }
  },
  addCommentsInfo: ({ productId, type, content, commentsInfoId }, { caller, db }) =>
    addComment(db, caller, productId, {
      content,
      answers: type === remarkKinds.answer ? commentsInfoId : undefined,
    }),
  updateProductLike: ({ productId, isLike }, { caller, db }) =>
    likePost(db, caller, productId, isLike),
  collection: ({ productId, type }, { caller, db }) =>
    collect(db, caller, productId, type === markings.add),
  updateAlbumState: ({ id, state }, { caller, db }) => shelvePost(db, caller.userId, id, state),
  deleteProductAlbum: ({ id }, { caller, db }) => deletePost(db, caller.userId, id),

  async doGetGroupHistory(_, { caller, db }) {
    const { kind = '', groups = [], people = [] } = (await lastChoice(db, caller.userId)) ?? {}
    return {
      historyJurisdiction: kind,
      historyGroupName: groups.map(({ groupName }) => groupName),
      historyGroupId: groups.map(({ groupId }) => groupId),
      peopleList: people,
    }
  },
  async doGetGroupHistory2(_, { caller, db }) {
    const { kind = '', groups = [], people = [] } = (await lastChoice(db, caller.userId)) ?? {}
    return { jurisdiction: kind, list: groups, peopleList: people }
  },
  jumpUpdateProductAlbum: ({ productAlbumId, addPrice }, { caller, db }) =>
    postEditRecord(db, caller, productAlbumId, addPrice),
  async addProduct(form, { caller, db }) {
    const { spaceAlbumId, teamIds, teamLabelId: labelId, sourceProductId: sourceId } = form
    const source = sourceId && teamIds.length && (await postFor(db, caller, sourceId)).post
    // An own post goes there itself: its copy would be sold beside it, out of a stock that isn't there.
    const productId =
      source && source.ownerId === caller.userId ? source.id : await publishPost(db, caller, form)
    for (const teamId of teamIds) await bringInto({ db, caller }, teamId, [productId], { labelId })
    if (spaceAlbumId) {
      await ownSpace(db, caller, spaceAlbumId)
      await putInto(db, caller, spaceAlbumId, [productId])
    }
    return { productId }
  },
  async editProduct(form, { caller, db }) {
    await editPost(db, caller, form)
    return postRecord(await postFor(db, caller, form.id), caller)
  },
  async doGetProCode(_, { caller, db }) {
    return { proCode: await freeCode(db, caller.userId) }
  },
})
