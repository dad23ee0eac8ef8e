import { onMounted } from 'vue'
import { addressKinds, type AddressKind } from '@contract/rules/address'
import { regionNames } from '@contract/rules/region'
import type { Region } from '@/components/RegionWheel.vue'
import { askBeforeLoss } from '@/shell/changes'
import { whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { useDraft, useScreen } from '@/shell/screen'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

const noRegion = '请选择'

interface Edited {
  /** Missing for a new address. */
  id?: string
  kind: AddressKind
}

/** An address being written. Saving it closes the screen. */
export function useAddressForm({ id = '', kind }: Edited) {
  const { closeScreen } = useScreen()
  const type = addressKinds[kind]
  const empty = () => ({
    loaded: !id,
    name: '',
    phone: '',
    place: noRegion,
    province: '',
    city: '',
    region: '',
    address: '',
  })
  const form = useDraft('address', empty)
  const kept = useDraft('kept', empty)
  askBeforeLoss(
    () => form.value,
    () => kept.value,
  )

  const { failed, load: read } = useReading(() =>
    request.get('/api/userInfoApi/doGetReceivingDetail', { id, type }),
  )
  onMounted(load)

  async function load() {
    const record = form.value.loaded ? undefined : await read()
    if (!record) return
    const { name, phone, province, city, region, address, allAddress } = record.detail
    const saved = { name, phone, province, city, region, address, place: allAddress, loaded: true }
    form.value = { ...saved }
    kept.value = { ...saved }
  }

  function setRegion({ province, city, region, provinceCode, cityCode, regionCode }: Region) {
    const typed = form.value
    typed.place = regionNames(province, city, region).join(' ')
    typed.province = provinceCode
    typed.city = cityCode
    typed.region = regionCode
  }

  const save = useSubmitOnce(async () => {
    if (!form.value.loaded) return
    if (lacks('receiver', form.value)) return
    const { name, phone, province, city, region, address } = form.value
    const fields = { type, name, phone, province, city, region, address, isDefault: 0 }
    const reply = await whileBusy(() =>
      id
        ? request.post('/api/userInfoApi/updateReceiving', { ...fields, id })
        : request.post('/api/userInfoApi/addReceiving', { ...fields, id: '' }),
    )
    if (!succeeded(reply)) return
    closeScreen()
    return true
  })

  return { form, failed, load, setRegion, save }
}
