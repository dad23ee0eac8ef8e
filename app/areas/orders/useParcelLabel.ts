import { scanCode } from '@/platform/scan'
import { storage } from '@/platform/storage'
import { useDraft } from '@/shell/screen'
import { useCourierPick, type CourierPick } from './useCourierPick'

/**
 * What goes on a parcel: its courier is picked, its number typed or scanned. One parcel after the
 * other mostly goes by the same courier, so the last one is proposed.
 */
export function useParcelLabel(
  first = { logisticsCode: '', logisticsCompany: '', logisticsNumber: '' },
) {
  const { code = '', name = '' } = storage.get<CourierPick>('lastCourier') ?? {}
  const usual = first.logisticsCompany ? {} : { logisticsCode: code, logisticsCompany: name }
  const label = useDraft('label', { ...first, ...usual })
  const chooseCourier = useCourierPick((courier) => {
    storage.set('lastCourier', courier)
    Object.assign(label.value, { logisticsCode: courier.code, logisticsCompany: courier.name })
  })
  async function scan() {
    const number = await scanCode()
    if (number) label.value.logisticsNumber = number
  }
  return { label, chooseCourier, scan }
}
