import { ref } from 'vue'
import type { RegionCompany, RegionSession } from '@contract/families/regionUserApi'
import { request, succeeded } from '@/server/request'
import { remember, store } from '@/session/store'

/** The map's own sign-in, apart from that of the app: silent while the last one holds, or by the dialog. */
export function useMapSignIn() {
  const asking = ref(false)
  const companyList = ref<RegionCompany[]>([])
  /** Chosen at the top or in the dialog; without one the server finds the phone's own. */
  const companyId = ref(store.region?.companyId ?? '')

  async function readCompanies(phone = store.region?.phone) {
    if (!phone) return false
    const reply = await request.get('/api/regionUserApi/doGetUserListByPhone', { phone })
    if (succeeded(reply)) companyList.value = reply.data.list
    return succeeded(reply)
  }
  /** The first company of a typed phone is chosen, unless another of them is already. */
  async function readCompaniesOf(phone: string) {
    if (!(await readCompanies(phone))) return
    const isChosen = companyList.value.some((one) => one.companyId === companyId.value)
    if (!isChosen) companyId.value = companyList.value[0]?.companyId ?? ''
  }
  function enter(region: RegionSession) {
    remember({ region })
    companyId.value = region.companyId
    asking.value = false
  }
  /** Somebody who was stopped meanwhile has to sign in anew. */
  function leave() {
    remember({ region: undefined })
    asking.value = true
  }
  /** Goes on with the last sign-in; false where there is none any more, or nobody can tell. */
  async function goOn() {
    const last = store.region
    if (!last) {
      asking.value = true
      return false
    }
    const person = { phone: last.phone, companyId: last.companyId }
    const path = '/api/regionUserApi/doGetUserDetailByPhone'
    const reply = await request.get(path, person, { quiet: true })
    if (succeeded(reply)) enter(reply.data.user)
    else if (reply.code) leave()
    return succeeded(reply)
  }
  return { asking, companyList, companyId, readCompanies, readCompaniesOf, enter, leave, goOn }
}
