/*
 * Runs the form of one roster entry, a store or a person, new or already saved. form holds what is
 * typed and kept what counts as saved; askBeforeLoss is given both. With an id, the entry is read
 * first and fills the two. submit stops at the first fault, otherwise sends the form, brings kept
 * level with it, and after a pause emits the events and closes the screen.
 */
import { computed } from 'vue'
import type { RegionUser } from '@contract/families/regionUserApi'
import { entryKinds, mapRights, periodFault } from '@contract/rules/goodsMap'
import { missing } from '@contract/rules/needs'
import { chinaDay, yearAfter } from '@/platform/chinaDay'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { askBeforeLoss } from '@/shell/changes'
import { emitEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'

/**
 * Merges these names into the app-wide AppEvents type.
 */
declare module '@/shell/events' {
  interface AppEvents {
    /** A person who may look was saved. */
    addPeople: void
    /** A dealer's store was saved. */
    addSettingPeople: void
    /** The roster has changed in any way. */
    changePeople: void
    /** The company has another name. */
    updateCompany: void
  }
}

/** Nobody is granted the right to rule. */
type GrantedRight = (typeof mapRights)['look' | 'edit']

/**
 * A function, so that form and kept each get their own object and their own provinces array.
 */
const empty = () => ({
  name: '',
  phone: '',
  startTime: '',
  endTime: '',
  shopName: '',
  address: '',
  image: '',
  rank: '' as RegionUser['rank'],
  longitude: undefined as number | undefined,
  latitude: undefined as number | undefined,
  label: '',
  jurisdiction: mapRights.look as GrantedRight,
  provinces: [] as string[],
})
/**
 * Picks the fields of the form, so a save doesn't send back the rest of the entry. The provinces
 * come as one text: 'a,b' becomes ['a', 'b'], and an empty text becomes [], since the filter drops
 * the empty piece that split leaves. Any right other than edit becomes look.
 */
const formOf = (entry: RegionUser): ReturnType<typeof empty> => {
  const { name, phone, startTime, endTime, shopName, address, image, rank } = entry
  const { longitude, latitude, label, jurisdiction, provinces } = entry
  return {
    name,
    phone,
    startTime,
    endTime,
    shopName,
    address,
    image,
    rank,
    longitude,
    latitude,
    label,
    jurisdiction: jurisdiction === mapRights.edit ? mapRights.edit : mapRights.look,
    provinces: provinces.split(',').filter(Boolean),
  }
}

/**
 * stays is the pause in milliseconds between the success message and the closing of the screen.
 */
const kinds = {
  store: {
    type: entryKinds.store,
    form: 'controlledStore',
    event: 'addSettingPeople',
    stays: 2000,
  },
  person: { type: entryKinds.person, form: 'queryPerson', event: 'addPeople', stays: 1000 },
} as const

/** The form of a dealer's store or of a person who may look; with an `id` it is changed. */
export function useEntryForm(kind: keyof typeof kinds, id?: string) {
  const { closeScreen } = useScreen()
  const { type, form: needed, event, stays } = kinds[kind]
  const form = useDraft('form', empty)
  const kept = useDraft('kept', empty)
  const loaded = useDraft('loaded', !id)

  const { failed, load } = useReading(
    () => request.get('/api/regionUserApi/doGetUserDetail', { id: id! }),
    {
      onRead({ user }) {
        // formOf runs once for each: with one shared object, every edit would change kept too and
        // nothing would ever look unsaved.
        form.value = formOf(user)
        kept.value = formOf(user)
        loaded.value = true
      },
    },
  )

  // A missing field is named before a fault in the period. The form may be sent only when both are
  // falsy.
  const fault = computed(() => missing(needed, form.value) || periodFault(form.value))
  const submit = useSubmitOnce(async () => {
    if (fault.value) return pointOut(fault.value)
    const sent = { type, ...form.value }
    const reply = await whileBusy(() =>
      id
        ? request.post('/api/regionUserApi/updateRegionUser', { id, ...sent })
        : request.post('/api/regionUserApi/addRegionUser', sent),
    )
    if (!succeeded(reply)) return
    // Has to happen before the screen closes, or the saved input would still differ from kept.
    kept.value = { ...form.value }
    toast(id ? '修改成功' : '添加成功')
    setTimeout(() => {
      emitEvent(event)
      emitEvent('changePeople')
      closeScreen()
    }, stays)
    return true
  })

  /** Rights are usually given for a year. */
  const usualEnd = computed(() => yearAfter(form.value.startTime || chinaDay()))

  /** Fills fields by itself: leaving the form without saving asks only about what was typed. */
  function preset(values: Partial<ReturnType<typeof empty>>) {
    // Both get the same values, so a name typed earlier still differs from kept while the filled
    // fields don't.
    form.value = { ...form.value, ...values }
    kept.value = { ...kept.value, ...values }
  }

  askBeforeLoss(
    () => form.value,
    () => kept.value,
  )
  // A new entry has nothing to read, and reading one that is already loaded would overwrite what
  // was typed.
  if (!loaded.value) void load()
  return { form, loaded, failed, load, preset, usualEnd, fault, submit }
}
