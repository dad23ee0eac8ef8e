import { inRecord } from '@contract/rules/shareLinks'
import { loadImage } from '@/platform/pictures'
import { config } from '@/shell/config'
import { toast, whileBusy } from '@/shell/feedback'
import { queryOf, requestHeaders } from '@/server/request'
import { shareQuery } from './shareLinks'
import type { ShopShareData } from './shareRecords'
import type { ShopPosterInfo } from './useShopPoster'

type Record = Pick<ShopShareData, 'userName' | 'head' | 'image' | 'shareData'> &
  Partial<Pick<ShopShareData, 'oneLabel' | 'twoLabel'>>

const pictureOf = (name: string, fields: object) =>
  `${config.baseUrl}/api/shareApi/${name}?${queryOf(fields)}`

/** The poster of a shop, an album or a category. The texts of its goods would only make it long. */
export const shopPoster = ({ userName, head, image, shareData, oneLabel, twoLabel }: Record) =>
  pictureOf('shareShopHome', { userName, head, image, shareData, oneLabel, twoLabel })

export const posterOfFront = (info: ShopPosterInfo, kind: 'front' | 'offers') =>
  shopPoster({
    userName: info.name,
    head: info.mainImage,
    image: inRecord(info.imageList),
    shareData: shareQuery(kind, { id: info.userid, bindId: info.userid }),
  })

/** Calls for partners: two posters of a shop, those that invite a partner or an expert, and the pictures of cards. */
export const partnerPicture = (
  kind: 'shop' | 'earning' | 'friend' | 'card' | 'expert' | 'expertPoster',
  shareData: string,
) => pictureOf('sharePartner', { kind, shareData })

/** The card of an invitation to become a company's lower store. */
export const storeInvitationPicture = (code: string) =>
  pictureOf('sharePartner', { kind: 'lowerStore', shareData: `code=${code}` })

/** The texts on the business card of a physical store. */
export interface StoreFacts {
  id: string
  image: string
  shopName: string
  phone: string
  wechat: string
  shopAddress: string
}
export const storePoster = ({ id, image, shopName, phone, wechat, shopAddress }: StoreFacts) =>
  pictureOf('shareStore', { id, image, shopName, phone, wechat, shopAddress })

/** The poster of a product or a post, for who may see it. */
export async function productPoster(productId: string, userId: string) {
  const headers = requestHeaders()
  const reply = await fetch(pictureOf('shareProduct', { userId, productId }), { headers })
  if (!reply.ok) throw new Error(String(reply.status))
  return reply.blob()
}

/** Waits until a picture is drawn, before it is sent or kept; otherwise the user is told. */
export async function drawn(address: string) {
  const ready = await whileBusy(() => loadImage(address), '图片生成中').catch(() => undefined)
  if (!ready) toast('分享失败,请重试')
  return !!ready
}
