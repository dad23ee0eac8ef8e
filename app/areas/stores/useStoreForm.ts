/*
 * Holds the draft of one store, fills it from the server when an id is given, and posts it as an
 * update or as a new store. The texts live in `form` and the pictures in `uploads`; `written`
 * joins both into one snapshot, which is set against `kept` when the user is about to leave. Until
 * `loaded` is true, `save` returns at once and both snapshots are undefined, so a half-read store
 * is neither sent nor asked about.
 */
import type { OfflineStore } from '@contract/families/userInfoApi'
import { regionNames } from '@contract/rules/region'
import type { Region } from '@/components/RegionWheel.vue'
import { askBeforeLoss } from '@/shell/changes'
import { whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { usePictureUploads } from '@/server/pictureUploads'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'

const emptyStore = () => ({
  shopName: '',
  contacts: '',
  phone: '',
  wechat: '',
  province: '',
  city: '',
  region: '',
  shopAddressTwo: '',
  address: '',
})
type StoreForm = ReturnType<typeof emptyStore>

const formOf = (store: OfflineStore): StoreForm => ({
  shopName: store.shopName,
  contacts: store.contacts,
  phone: store.phone,
  wechat: store.wechat,
  province: store.province,
  city: store.city,
  region: store.region,
  shopAddressTwo: store.shopAddressTwo,
  address: store.address,
})

/** A store being written; without an id it is a new one. Saving it closes the screen. */
export function useStoreForm(id = '', wechatNeeded = false) {
  const { closeScreen } = useScreen()
  const form = useDraft('store', emptyStore)
  // True from the start for a new store, which has nothing to read.
  const loaded = useDraft('loaded', !id)
  const uploads = usePictureUploads({ max: 4, keptAs: 'photos' })
  const written = () => ({ ...form.value, photos: uploads.pictures.value.map(({ src }) => src) })
  const kept = useDraft('kept', written)

  const { failed, load } = useReading(
    () => request.get('/api/userInfoApi/doGetMyShopDetail', { shopId: id }),
    {
      onRead(store) {
        form.value = formOf(store)
        store.images.forEach(uploads.add)
        // Has to come after the form and the pictures are filled, since `written` reads both;
        // taken earlier, a store just read would differ from `kept`.
        kept.value = written()
        loaded.value = true
      },
    },
  )
  if (!loaded.value) void load()

  function setRegion(picked: Region) {
    form.value = {
      ...form.value,
      shopAddressTwo: regionNames(picked.province, picked.city, picked.region).join(' '),
      province: picked.provinceCode,
      city: picked.cityCode,
      region: picked.regionCode,
    }
  }

  const save = useSubmitOnce(async () => {
    if (!loaded.value) return
    // The region's names stay behind; only its codes are sent.
    const { shopAddressTwo: _, ...store } = form.value
    // Where no WeChat name is needed, 'any' fills the field for the check alone; `fields` below
    // still carries what was typed.
    const wechat = wechatNeeded ? store.wechat : 'any'
    if (lacks('store', { ...store, wechat, image: uploads.count.value })) return
    const saved = await whileBusy(async () => {
      const image = await uploads.settled()
      // Without the pictures nothing is posted, and the false result keeps the screen open.
      if (!image) return false
      const fields = { ...store, image }
      return succeeded(
        id
          ? await request.post('/api/userInfoApi/updateUserShop', { ...fields, id })
          : await request.post('/api/userInfoApi/addUserShop', fields),
      )
    }, '发布中')
    if (saved) closeScreen()
    return saved
  })

  askBeforeLoss(
    () => (loaded.value ? written() : undefined),
    () => (loaded.value ? kept.value : undefined),
  )
  return { form, loaded, failed, load, uploads, setRegion, save }
}
