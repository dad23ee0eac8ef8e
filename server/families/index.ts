/*
 * Gathers the handlers of the API families into one table, from family name to the parts that
 * answer it, and lets the compiler prove the table complete. The satisfies clause demands an entry
 * for each family of the contract, and Unanswered demands that the parts of a family together
 * cover its operations. A family added to the contract therefore fails the type check until it is
 * listed here, and a new operation until a listed part answers it. At run time families is the
 * same object as answered, only typed for lookup by any string.
 */
import loginApi from './loginApi'
import agencies from './userInfoApi/agencies'
import merchants from './userInfoApi/merchants'
import person from './userInfoApi/person'
import stores from './userInfoApi/stores'
import productAlbumApi from './productAlbumApi'
import labelApi from './labelApi'
import batchProductApi from './batchProductApi'
import shopProductApi from './shopProductApi'
import shareApi from './shareApi'
import miniAppApi from './miniAppApi'
import mallOrderApi from './mallOrderApi'
import afterSaleApi from './afterSaleApi'
import orderApi from './orderApi'
import shopCarApi from './shopCarApi'
import shopCarV2Api from './shopCarV2Api'
import freightTemplateApi from './freightTemplateApi'
import chatApi from './chatApi'
import groupChats from './teamChatApi/groups'
import joining from './teamChatApi/joining'
import groupAdministration from './teamChatApi/administration'
import teamRooms from './teamApi/rooms'
import teams from './teamApi/teams'
import teamLabels from './teamApi/labels'
import teamPosts from './teamApi/posts'
import teamFigures from './teamApi/figures'
import teamAdministration from './teamApi/administration'
import demandGoodsOrderApi from './demandGoodsOrderApi'
import friendsApi from './friendsApi'
import spaceAlbumApi from './spaceAlbumApi'
import couponApi from './couponApi'
import moneyApi from './moneyApi'
import storedValueApi from './storedValueApi'
import companyApi from './companyApi'
import expertApi from './expertApi'
import dravikApi from './dravikApi'
import openOrderApi from './openOrderApi'
import shopDataApi from './shopDataApi'
import regionUserApi from './regionUserApi'
import pushApi from './pushApi'
import taskRewardApi from './taskRewardApi'
import log from './log'
import shops from './shoppingMall/shops'
import products from './shoppingMall/products'
import cart from './shoppingMall/cart'
import categories from './shoppingMall/categories'
import editor from './shoppingMall/editor'
import manage from './shoppingMall/manage'
import owner from './shoppingMall/owner'
import sales from './shoppingMall/sales'
import wallet from './shoppingMall/wallet'
import marketing from './shoppingMall/marketing'
import partners from './shoppingMall/partners'
import visitors from './shoppingMall/visitors'
import type { Families } from '@contract/families'
import type { AnsweredFamily } from '../answer'

/** A family written in parts lists them all. */
const answered = {
  loginApi: [loginApi],
  userInfoApi: [person, stores, merchants, agencies],
  productAlbumApi: [productAlbumApi],
  labelApi: [labelApi],
  batchProductApi: [batchProductApi],
  shopProductApi: [shopProductApi],
  shareApi: [shareApi],
  miniAppApi: [miniAppApi],
  mallOrderApi: [mallOrderApi],
  afterSaleApi: [afterSaleApi],
  orderApi: [orderApi],
  shopCarApi: [shopCarApi],
  shopCarV2Api: [shopCarV2Api],
  freightTemplateApi: [freightTemplateApi],
  chatApi: [chatApi],
  teamChatApi: [groupChats, joining, groupAdministration],
  teamApi: [teamRooms, teamAdministration, teams, teamLabels, teamPosts, teamFigures],
  demandGoodsOrderApi: [demandGoodsOrderApi],
  friendsApi: [friendsApi],
  spaceAlbumApi: [spaceAlbumApi],
  couponApi: [couponApi],
  moneyApi: [moneyApi],
  storedValueApi: [storedValueApi],
  companyApi: [companyApi],
  expertApi: [expertApi],
  dravikApi: [dravikApi],
  openOrderApi: [openOrderApi],
  shopDataApi: [shopDataApi],
  regionUserApi: [regionUserApi],
  pushApi: [pushApi],
  taskRewardApi: [taskRewardApi],
  log: [log],
  shoppingMall: [
    shops,
    products,
    cart,
    categories,
    editor,
    manage,
    owner,
    sales,
    wallet,
    marketing,
    partners,
    visitors,
  ],
} satisfies Record<keyof Families, AnsweredFamily[]>

/**
 * The conditional distributes over a union of parts, so the three parts of teamChatApi give one
 * union of all their operation names.
 */
type OperationsIn<Part> = Part extends AnsweredFamily<infer F> ? keyof F : never
/**
 * The constraint is the whole check: only never fits it, so a single name left over makes the use
 * of None an error.
 */
type None<Name extends never> = Name
/** An operation whose part isn't listed above stops the compiler here. */
export type Unanswered = None<
  {
    /**
     * Takes the answered operations away from those in the contract, family by family; the index
     * by keyof Families then joins the remainders into one union, which is never only if each
     * remainder is empty. This relies on satisfies above: an annotation with the Record type would
     * make answered forget which operations each part has, and there would be nothing exact to
     * subtract.
     */
    [Name in keyof Families]: Exclude<
      keyof Families[Name],
      OperationsIn<(typeof answered)[Name][number]>
    >
  }[keyof Families]
>

/** Every family that this server answers. */
export const families: Record<string, AnsweredFamily[]> = answered
