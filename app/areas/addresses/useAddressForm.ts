import { onMounted } from 'vue'
import { regionNames } from '@contract/rules/region'
import { missing } from '@contract/rules/needs'
import type { Region } from '@/components/RegionWheel.vue'
import { toast, whileBusy } from '@/shell/feedback'
import { useDraft, useScreen } from '@/shell/screen'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { AddressType } from './useAddressBook'

const noRegion = '请选择'

interface Edited {
  /** Without it a new one is written. */
  id?: string
  type: AddressType
}

/** An address being written. Saving it closes the screen. */
export function useAddressForm({ id = '', type }: Edited) {
  const { closeScreen } = useScreen()
  const form = useDraft('address', () => ({
    loaded: !id,
    name: '',
    phone: '',
    place: noRegion,
    province: '',
    city: '',
    region: '',
    address: '',
  }))

  const { failed, load: read } = useReading(() =>
    request.get('/api/userInfoApi/doGetReceivingDetail', { id, type }),
  )
  onMounted(load)

  async function load() {
    const record = form.value.loaded ? undefined : await read()
    if (!record) return
    const { name, phone, province, city, region, address, allAddress } = record.detail
    const kept = { name, phone, province, city, region, address }
    form.value = { ...kept, place: allAddress, loaded: true }
  }

  function setRegion(picked: Region) {
    Object.assign(form.value, {
      place: regionNames(picked.province, picked.city, picked.region).join(' '),
      province: picked.provinceCode,
      city: picked.cityCode,
      region: picked.regionCode,
    })
  }

  const save = useSubmitOnce(async () => {
    if (!form.value.loaded) return
    const lacking = missing('receiver', form.value)
    if (lacking) return toast(lacking)
    const { name, phone, province, city, region, address } = form.value
    const fields = { type, name, phone, province, city, region, address, isDefault: 0 }
    const saved = await whileBusy(() =>
      id
        ? request.post('/api/userInfoApi/updateReceiving', { ...fields, id })
        : request.post('/api/userInfoApi/addReceiving', { ...fields, id: '' }),
    )
    if (!succeeded(saved)) return
    closeScreen()
    return true
  })

  return { form, failed, load, setRegion, save }
}
