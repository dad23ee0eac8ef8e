import type {
  PartnerApplication,
  PartnerSettings,
  PartnerShop,
  ReceivedApplication,
} from '@contract/families/shoppingMall/partners'
import {
  applicationStates,
  partnerStates,
  type ApplicationState,
} from '@contract/rules/application'
import { paymentCodes } from '@contract/rules/mallOrder'
import {
  partnerOrders,
  settlements,
  type PartnerOrderWay,
  type Settlement,
} from '@contract/rules/partner'
import type { PageAsked } from '@/server/pagedList'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'

export const readPartnerFee = (shopId: string, options?: RequestOptions) =>
  request.get('/api/storedValueApi/doGetShopAgencyPriceSet', { shopId }, options)

const applicationOf = (application: PartnerApplication) =>
  inWords(application, { state: partnerStates })
/** The caller's application to one shop; "unpaid" while there is none. */
export type OwnApplication = ReturnType<typeof applicationOf>

export const readApplication = async (shopUserId: string, options?: RequestOptions) =>
  translated(
    await request.get('/api/shoppingMall/jumpDistributorApplication', { shopUserId }, options),
    applicationOf,
  )

const applicantOf = ({ payType, recharge, ...application }: ReceivedApplication) => ({
  ...inWords(application, { applicationState: applicationStates }),
  /** Shop and partner settle the fee themselves. */
  isOffline: payType === paymentCodes.parties,
  /** The shop holds the goods money. */
  isCredited: recharge === '1',
})
/** Somebody who would like to sell for the own shop. */
export type Applicant = ReturnType<typeof applicantOf>

export const readApplicants = async (options?: RequestOptions) =>
  translatedRows(
    await request.get('/api/shoppingMall/doGetApplicationRecord', {}, options),
    applicantOf,
  )

const partnerOf = ({ recharge, ...partner }: PartnerShop) => ({
  ...partner,
  isCredited: recharge === '1',
})
export type Partner = ReturnType<typeof partnerOf>

export const readPartners = async (
  order: PartnerOrderWay,
  wish: PageAsked & { queryName?: string },
) =>
  translatedRows(
    await request.get('/api/shoppingMall/doGetMyDistributionShopList', {
      ...wish,
      sort: partnerOrders[order],
    }),
    partnerOf,
  )

const settingsOf = ({
  openDistribution,
  openDistributionEntrance,
  ...settings
}: PartnerSettings) => ({
  ...settings,
  takesPartners: openDistribution === '1',
  /** The way to apply stands on the mall home. */
  showsEntrance: openDistributionEntrance === '1',
  paysCommission: [settings.commissionRateOne, settings.commissionRateTwo].every(
    (rate) => !['', '0'].includes(rate),
  ),
})
export type Programme = ReturnType<typeof settingsOf>

/** The own shop's programme for partners. */
export const readProgramme = async () =>
  translated(await request.get('/api/shoppingMall/jumpDistributionSetting'), settingsOf)

export const readAppliedShops = (state: ApplicationState, page: PageAsked) =>
  request.get('/api/shoppingMall/doGetMySuperiorShopList', {
    state: applicationStates[state],
    ...page,
  })

export const readPartnerOrders = (settlement: Settlement, page: PageAsked) =>
  request.get('/api/shoppingMall/doGetDistributionOrderList', {
    type: settlements[settlement],
    ...page,
  })

export const readExpertOrders = (settlement: Settlement, page: PageAsked) =>
  request.get('/api/expertApi/doGetExpertOrderList', { type: settlements[settlement], ...page })

export const readExpertSettings = (shopId: string, options?: RequestOptions) =>
  request.get('/api/expertApi/doGetMyConfig', { shopId }, options)

export const readOwnAccount = (options?: RequestOptions) =>
  request.get('/api/shoppingMall/doGetUserInfoByBuy', {}, options)
