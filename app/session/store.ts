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
  /** Experts whose shops were seen here: what is bought later counts for them. */
  expertList: [] as string[],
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

/** Back to how a fresh phone has it, for the next person who signs in here. */
export const forgetAccount = () => void Object.assign(store, unknown())

export const signedIn = () => !['', '-1'].includes(String(store.userInfo.userId ?? ''))

/** Takes over what another tab has changed, and nothing else; of another account it takes all. */
export function hearOtherTabs(accountChanged: (before: string) => void) {
  function take(before: Fields, after: Fields) {
    const { userId } = store.userInfo
    const isAnother = after.userInfo.userId !== userId
    for (const name of Object.keys(after) as (keyof Fields)[])
      if (isAnother || JSON.stringify(before[name]) !== JSON.stringify(after[name]))
        Object.assign(store, { [name]: after[name] })
    if (isAnother) accountChanged(userId)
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
