/** Records that the tracking screens are opened with: packages, orders, after-sale cases, team goods. */
export interface TrackedRecord {
  logisticsCode?: string
  logisticsNumber?: string
  logisticsName?: string
  logisticsCompany?: string
  list?: { mainImage?: string; num?: string | number }[]
  images?: string
  skuImage?: string
  num?: string | number
  receivingAddress?: string
}

export interface TrackedParcel {
  code: string
  number: string
  carrier: string
  picture: string
  pieces: number
  address: string
}

/** "many": parcels handed over whole; "order": all packages of one order; "one": a single record. */
export type TrackedForm = 'many' | 'order' | 'one'

const traceStates: Record<number, string> = {
  3: '运输中',
  4: '揽件中',
  5: '疑难',
  6: '已签收',
  7: '退签',
  8: '派件中',
  9: '退回',
}
export const stateText = (form: TrackedForm, state: number) =>
  state === 0 ? (form === 'many' ? '暂无物流信息' : '无结果') : (traceStates[state] ?? '')

export function trackedParcels(
  form: TrackedForm,
  records: TrackedRecord[],
  address = '',
): TrackedParcel[] {
  return records.map((record) => {
    const { logisticsCompany = '', logisticsName = '', list } = record
    const counted = list?.reduce((sum, { num }) => sum + (Number(num) || 0), 0)
    return {
      code: record.logisticsCode ?? '',
      number: record.logisticsNumber ?? '',
      carrier: form === 'many' ? logisticsName || logisticsCompany : logisticsCompany,
      picture: list?.[0]?.mainImage ?? record.skuImage ?? record.images?.split(',')[0] ?? '',
      pieces: counted ?? (form === 'one' ? Number(record.num) || 1 : 1),
      address: address || record.receivingAddress || '',
    }
  })
}
