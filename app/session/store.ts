import { reactive } from 'vue'
import type { SessionUser } from '@contract/families/loginApi'
import type { RegionSession } from '@contract/families/regionUserApi'
import type { MallUserInfo } from '@contract/families/shoppingMall/owner'
import { storage } from '@/platform/storage'

/**
 * The signed-in account as the server told it last; `account.ts` says what it may do. `userId` is
 * also the id of its own shop, and "-1" while nobody is signed in.
 */
type UserInfo = Pick<SessionUser, 'userId' | 'token'> & Partial<SessionUser>

export const nobody = (): UserInfo => ({ userId: '-1', token: '' })

const unknown = () => ({
  userInfo: nobody(),
  /** As it was typed at the sign-in, for the account switch. */
  loginInputPhone: '',
  /** The owner centre's last figures. */
  storeInfo: {} as Partial<MallUserInfo>,
  shopInfo: { name: '', head: '' },
  autograph: '',
  /** Names of the two variant dimensions by shop id. */
  specsNameList: {} as Record<string, { specsOne: string; specsTwo: string }>,
  /** Pieces in the mall cart. */
  carNum: 0,
  /** Visitors of the own mall shop today who weren't looked at yet, and how many were. */
  visitorNum: 0,
  visitorsSeen: { day: '', num: 0 },
  /** New fans, as the album's screens have read them last. */
  lookFansNum: 0,
  /** The session in a goods-control map; goes with the account. */
  region: undefined as RegionSession | undefined,
})
type Fields = ReturnType<typeof unknown>
/** All fields, as they were saved: one without a value isn't written. */
const whole = (saved?: Partial<Fields> | null): Fields => ({ ...unknown(), ...saved })

const key = 'state'

/**
 * The state that outlives all screens: shared by the browser's tabs, and kept when it closes. A
 * field that is assigned is saved with the next `remember`. The shop in view isn't here but in
 * `viewedShop.ts`: it belongs to the screen that shows it.
 */
export const store: Fields = reactive(whole(storage.get<Partial<Fields>>(key)))

/** Changes these fields and saves all. */
export function remember(changed: Partial<Fields>) {
  Object.assign(store, changed)
  storage.set(key, store)
}

/** Somebody has signed out, and the next person finds nothing of theirs. */
export const forgetAccount = () => void Object.assign(store, unknown())

/** What the next page begins with, for whoever signs in here. This one stays with the account that it has. */
export const beginAs = (userInfo: UserInfo, loginInputPhone: string) =>
  storage.set(key, whole({ userInfo, loginInputPhone }))

export const isSomebody = (userId: string) => !['', '-1'].includes(String(userId ?? ''))
export const signedIn = () => isSomebody(store.userInfo.userId)

/** Takes over what another tab has changed, and nothing else. */
export function hearOtherTabs(accountChanged: (userId: string) => void) {
  function take(before: Fields, after: Fields) {
    const { userId } = after.userInfo
    if (userId !== store.userInfo.userId) return accountChanged(userId)
    for (const name of Object.keys(after) as (keyof Fields)[])
      if (JSON.stringify(before[name]) !== JSON.stringify(after[name]))
        Object.assign(store, { [name]: after[name] })
  }
  addEventListener('storage', ({ key: changed, oldValue, newValue }) => {
    if (changed !== key && changed !== null) return
    take(whole(JSON.parse(oldValue ?? 'null')), whole(JSON.parse(newValue ?? 'null')))
  })
  // A page that a back thaws may have heard nothing while it was frozen.
  let left: Fields = store
  addEventListener('pagehide', () => (left = whole(storage.get(key))))
  addEventListener('pageshow', ({ persisted }) => persisted && take(left, whole(storage.get(key))))
}
