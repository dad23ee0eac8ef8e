import { scanCode } from '@/platform/scan'
import { useDraft } from '@/shell/screen'
import { useCourierPick } from './useCourierPick'

/** What goes on a parcel: its courier is picked, its number typed or scanned. */
export function useParcelLabel(
  first = { logisticsCode: '', logisticsCompany: '', logisticsNumber: '' },
) {
  const label = useDraft('label', first)
  const chooseCourier = useCourierPick(({ name, code }) => {
    Object.assign(label.value, { logisticsCode: code, logisticsCompany: name })
  })
  async function scan() {
    const number = await scanCode()
    if (number) label.value.logisticsNumber = number
  }
  return { label, chooseCourier, scan }
}
