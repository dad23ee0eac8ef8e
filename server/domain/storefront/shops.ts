/*
 * Works out who sells at a shop, what its header shows to a given viewer, and who is told about a
 * visit. The header, the figures and the visits all start from shopOf, which separates the shop
 * asked for from the seller whose settings apply there. The header then loads what depends on the
 * viewer in parallel, while a visit is booked first and counted afterwards. Loading the module
 * also registers what is cleared when a user is erased, and the demo data.
 */
import { aliasedTable, and, asc, desc, eq, gt, sql } from 'drizzle-orm'
import type { ShopHeader } from '@contract/families/shoppingMall/records'
import { may } from '@contract/rules/account'
import { yuan } from '@contract/rules/money'
import { personOf, type Caller, type Context } from '../../context'
import type { Db } from '../../db/connection'
import { unreadOf } from '../chat/inbox'
import { given, prepared } from '../../db/prepared'
import {
  account,
  category,
  certificate,
  takenGift,
  follow,
  groupApplication,
  listing,
  partnership,
  shop,
  shopCoupon,
  space,
  staffMember,
  wechatDeclined,
  type Side,
} from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { found } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { bookOf, daysAgo, figuresSince } from '../figures'
import { standingTerms } from '../marketing/teamPackets'
import { hasPriceType, isInLists } from '../products/products'
import { countVisit, visitorsToday } from './visits'

/**
 * The two flags are computed by the database, so no spaces or listings are loaded for them. The
 * inner join gives no row for a shop without an account, and shopOf then treats it as not found.
 */
const shopWith = prepared((db) =>
  db
    .select({
      person: account,
      shop,
      hasSpaces: sql<boolean>`exists (select 1 from ${space} where ${space.ownerId} = ${account.id})`,
      hasOffers: sql<boolean>`exists (select 1 from ${listing} where ${and(
        eq(listing.ownerId, account.id),
        isInLists(listing),
        hasPriceType(listing.priceType, 'offer'),
      )})`,
    })
    .from(shop)
    .innerJoin(account, eq(account.id, shop.userId))
    .where(eq(shop.userId, given('id'))),
)

/**
 * A shop's owner and its `face`, and who sells there by which `settings`: for staff their company, for
 * experts the shop above.
 */
export async function shopOf(db: Db, id: string) {
  const [asked] = await shopWith(db, { id })
  const { person, shop: face } = found(asked, '店铺不存在')
  // A shop that sells for itself needs one query, as its own row serves for both roles. Otherwise
  // the seller is loaded too, and the flags for spaces and offers are the seller's.
  const sellerId = personOf(person).frontId
  const [selling] = sellerId === id ? [asked] : await shopWith(db, { id: sellerId })
  const { person: seller, shop: settings, hasSpaces, hasOffers } = found(selling, '店铺不存在')
  return { person, face, seller, settings, hasSpaces, hasOffers }
}

/**
 * The category table is joined to itself, which needs a second name. A category whose parent isn't
 * found drops out of the result.
 */
const parent = aliasedTable(category, 'parent')
/** Second-level categories, group after group. */
const categoriesOf = prepared((db) =>
  db
    .select({ labelId: category.id, labelName: category.name, groupName: parent.name })
    .from(category)
    .innerJoin(parent, eq(parent.id, category.parentId))
    .where(eq(category.userId, given('sellerId')))
    .orderBy(asc(parent.sorting), asc(category.sorting)),
)

/**
 * Following is checked against the shop asked for, but partnership against its seller. A partner
 * of a company is therefore a partner at its staff's shops too, while following the company
 * doesn't mean following them. Only a granted partnership counts.
 */
const viewerOf = prepared((db) =>
  db
    .select({
      shopType: account.shopType,
      isExpert: account.isExpert,
      follows: sql<boolean>`exists (select 1 from ${follow}
        where ${follow.followerId} = ${account.id} and ${follow.followedId} = ${given('id')})`,
      partner: sql<boolean>`exists (select 1 from ${partnership} where ${partnership.state} = 'granted'
        and ${partnership.partnerId} = ${given('userId')}
        and ${partnership.supplierId} = ${given('sellerId')})`,
    })
    .from(account)
    .where(eq(account.id, given('userId'))),
)

/**
 * Coupons that still have stock and that this viewer hasn't taken, in the order of their slots.
 * The shop id must be the seller's, or staff would show none of their company's.
 */
const couponsFor = prepared((db) =>
  db
    .select()
    .from(shopCoupon)
    .where(
      and(
        eq(shopCoupon.shopId, given('sellerId')),
        gt(shopCoupon.surplus, 0),
        sql`not exists (select 1 from ${takenGift} where
          ${takenGift.giftId} = ${shopCoupon.id}
          and ${takenGift.userId} = ${given('userId')})`,
      ),
    )
    .orderBy(asc(shopCoupon.slot)),
)

/** Customers of staff who have left follow a shop without goods, and find the company's from there. */
async function formerCompanyOf(db: Db, staffId: string) {
  // Somebody may have left several companies; the one left last is taken.
  const [company] = await db
    .select({ id: account.id, name: account.name, person: account })
    .from(staffMember)
    .innerJoin(account, eq(account.id, staffMember.companyId))
    .where(and(eq(staffMember.userId, staffId), eq(staffMember.state, 'left')))
    .orderBy(desc(staffMember.leftTime))
    .limit(1)
  // The company is named only while its account may still publish. With no row for a departure the
  // result is null as well.
  return company && may(personOf(company.person).kind, 'publish')
    ? { id: company.id, name: company.name }
    : null
}

export async function shopHeader(db: Db, caller: Caller, id: string): Promise<ShopHeader> {
  const { person, face, seller, settings, hasSpaces, hasOffers } = await shopOf(db, id)
  const owner = personOf(person)
  const isMe = id === caller.userId
  // One object serves the three prepared queries, each of which picks the names it needs.
  const asked = { id, userId: caller.userId, sellerId: seller.id }
  // None of these needs the result of another, so they run together. Unread messages and figures
  // are skipped unless the owner asks, and then read as 0 below; with coupons off, neither coupons
  // nor team packets are looked up.
  const [[viewer], unread, figures, coupons, hasTeamPacket, twoLabelList] = await Promise.all([
    viewerOf(db, asked),
    isMe ? unreadOf(db, caller) : undefined,
    isMe ? figuresSince(db, [id], { all: '' }) : undefined,
    settings.openCoupon ? couponsFor(db, asked) : [],
    settings.openCoupon && standingTerms(db, seller.id).then(Boolean),
    categoriesOf(db, asked),
  ])
  // A caller without an account row leaves `viewer` undefined; the defaults here and below then
  // apply.
  const meShopType = viewer?.shopType ?? '0'
  // Buyers and accounts given up have a row in the shop table too, so finding one doesn't prove
  // that there is a shop to show.
  const hasShop = owner.kind !== 'buyer' && owner.kind !== 'gone'
  // Name, head and banners belong to the shop asked for, while most switches come from the
  // seller's settings. `meCompanyShop` needs both halves: this shop must be directly above the
  // caller, and the caller must sell under another one, which leaves out staff who act for the
  // company itself.
  return {
    isMe,
    shop: hasShop,
    formerCompany: hasShop || isMe ? null : await formerCompanyOf(db, id),
    meShopType,
    meShopTypes: meShopType,
    meExpert: viewer?.isExpert ?? false,
    meCompanyShop: seller.id !== caller.shopId && caller.upperId === id,
    shopObj: {
      id,
      // Who has given up the account takes no partners any more, and gives out no coupons.
      shopType: hasShop ? seller.shopType : '0',
      openDistribution: settings.openDistribution ? '1' : '0',
    },
    shopName: person.name,
    shopHead: person.head,
    autograph: person.autograph,
    backgroundImage: face.banners.join(','),
    qrCode: face.qrCode,
    qrCodeTwo: face.qrCodeTwo,
    couponList: coupons.map((row) => ({
      id: row.id,
      minCondition: yuan(row.minCondition),
      coupAmount: yuan(row.amount),
    })),
    openCoupon: settings.openCoupon,
    hasTeamPacket,
    messageNum: unread?.all ?? 0,
    peopleNum: figures?.(id).all.mallVisitors ?? 0,
    role: viewer?.partner ? '3' : '1',
    openDistributionEntrance: settings.openDistributionEntrance,
    openDiscount: settings.openDiscount,
    hasOffers,
    // A seller must always find the spaces, or the first one could never be made.
    openSpace: (hasSpaces && !person.isExpert) || (isMe && may(owner.kind, 'manage')),
    openBlindBox: settings.openBlindBox,
    isFollow: viewer?.follows ?? false,
    isExpert: person.isExpert,
    showVisitorPhone: settings.showVisitorPhone,
    isCompany: person.companyId ? '1' : '0',
    jumpShopId: person.jumpShopId,
    shopSysLevel: person.sysLevel,
    shopCompanyId: person.companyId,
    shopIsCompany: person.companyId ? '1' : '0',
    staffName: person.staffName,
    twoLabelList,
  }
}

/** Counts of new products and of all on the shelf, with the shop's owner. */
export async function shopFigures(db: Db, id: string) {
  const { person, seller } = await shopOf(db, id)
  // Counted for the seller, so a staff member's name and head stand beside the numbers of the
  // whole company. The new products are those of the last seven days.
  const figures = await figuresSince(db, [seller.id], { all: '', new: daysAgo(7) })
  const { all, new: lately } = figures(seller.id)
  return {
    head: person.head,
    name: person.name,
    shopSysLevel: person.sysLevel,
    shopCompanyId: person.companyId,
    isExpert: person.isExpert,
    all: all.products,
    new: lately.products,
  }
}

/** Notes a visit and tells the owner how many people came today. One's own shop isn't visited. */
export async function noteVisit(
  { db, caller, tell }: Pick<Context, 'db' | 'caller' | 'tell'>,
  id: string,
  side: Side,
) {
  const { person, seller } = await shopOf(db, id)
  // Staff sell at their company's front, and have an album of their own.
  const shopId = side === 'album' ? id : seller.id
  // Compared with the shop that was resolved, not with the id passed in: a company opening its
  // staff member's front is at its own shop, and nothing is booked.
  if ([caller.userId, caller.shopId].includes(shopId)) return
  const visitorId = caller.userId
  // An album visit is counted without telling anybody, since this returns before the loop.
  if (side === 'album') return countVisit(db, { shopId, side, visitorId })
  // Those who sell the shop's goods on a front of their own see who came there.
  for (const one of id === shopId ? [seller] : [seller, person]) {
    const visited = personOf(one)
    // The visit must be stored before the count is read, or the owner would be told one too few.
    // With a staff member's front both the company and the staff member get their own count.
    await countVisit(db, { shopId: bookOf(visited), side, visitorId })
    tell(one.id, await visitorsToday(db, visited))
  }
}

export async function changeBanners(db: Db, caller: Caller, banners: string[]) {
  // Goes by the caller's own id and not through shopOf, so staff change their own banners and
  // leave the company's as they are.
  await db.update(shop).set({ banners }).where(eq(shop.userId, caller.userId))
}

onErase('shops', {
  owns: [certificate, groupApplication, category, wechatDeclined],
  erase(db, userId) {
    // The shop's row is emptied and kept, because shopOf needs it to open the header of an account
    // given up. Switches such as the one for coupons aren't among the columns reset.
    const front = {
      banners: [],
      qrCode: '',
      qrCodeTwo: '',
      certificatesState: 'none' as const,
      more: {},
    }
    return db.update(shop).set(front).where(eq(shop.userId, userId))
  },
})

// The import sits inside a function, so the demo module is loaded only once that function is
// called.
seeds('storefront', ['products'], () => import('./demo'))
