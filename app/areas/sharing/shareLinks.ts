import { config } from '@/shell/config'

/** The query of a shared link; the landing page of the server knows what each code opens. */
export const shareQuery = (code: number, keys: Record<string, string>) =>
  [`share=${code}`, ...Object.entries(keys).map(([key, value]) => `${key}=${value}`)].join('&')

/** A name within such a query. Only what would end it early is encoded; a reader of the link decodes it. */
export const inShareData = (name: string) => name.replace(/[%&#+?=]/g, encodeURIComponent)

export const cardPath = (query: string) => `pages/home/home?${query}`

/** The text of a QR code. "qr_qr" stands for "&", so that it survives as one value of a query. */
export const codeText = (query: string) =>
  `${config.publicUrl}/static/share/?${query.replaceAll('&', 'qr_qr').replace(/[^!-~]+/g, encodeURIComponent)}`

export const productQuery = (id: string, shopId: string) => shareQuery(4, { id, bindId: shopId })
