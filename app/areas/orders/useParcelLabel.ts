import { isByHand } from '@contract/rules/tracking'
import { scanCode } from '@/platform/scan'
import { storage } from '@/platform/storage'
import { useDraft } from '@/shell/screen'
import { useCourierPick, type CourierPick } from './useCourierPick'

/**
 * The label of a parcel: the courier is picked, the number typed or scanned. Most parcels of a shop go
 * by the same courier, so the last one is proposed.
 */
export function useParcelLabel(
  first = { logisticsCode: '', logisticsCompany: '', logisticsNumber: '' },
) {
  const { code = '', name = '' } = storage.get<CourierPick>('lastCourier') ?? {}
  const usual = first.logisticsCompany ? {} : { logisticsCode: code, logisticsCompany: name }
  const label = useDraft('label', { ...first, ...usual })
  const chooseCourier = useCourierPick((courier) => {
    label.value.logisticsCode = courier.code
    label.value.logisticsCompany = courier.name
    if (!isByHand(label.value)) storage.set('lastCourier', courier)
  })
  async function scan() {
    const number = await scanCode()
    if (number) label.value.logisticsNumber = number
  }
  return { label, chooseCourier, scan }
}
