import type { TrackingState } from '@contract/rules/tracking'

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

const stateTexts: Record<TrackingState, string> = {
  unknown: '无结果',
  travelling: '运输中',
  pickedUp: '揽件中',
  troubled: '疑难',
  signedFor: '已签收',
  refused: '退签',
  delivering: '派件中',
  returned: '退回',
}
export function stateText(form: TrackedForm, state: TrackingState | undefined) {
  if (state === 'unknown' && form === 'many') return '暂无物流信息'
  return state ? stateTexts[state] : ''
}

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
