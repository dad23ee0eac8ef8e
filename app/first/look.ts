import type { MallProduct, ShopHeader } from '@contract/families/shoppingMall/records'
import { productOf } from '@/areas/products/productWords'
import FirstLook from './FirstLook.vue'
import { ssrRenderComponent } from './write'

/**
 * Draws the mall home while the app is on its way: the own one as it was seen last, any other from the
 * replies that the page has asked for. What is tapped meanwhile the app does when it takes over
 * (`shell/firstLook.ts`).
 */
interface Early {
  fields: { shopUserId: string }
  response: Promise<Response>
}
const { earlyReplies: early } = globalThis as { earlyReplies?: Early[] }

interface Shown {
  header: ShopHeader
  rows: MallProduct[]
  extras: object
}

function lastSeen(userId: string): Shown | undefined {
  const [key, shown] = JSON.parse(localStorage.lastHome ?? '[]')
  const shop = early![0]!.fields.shopUserId
  return shop === userId && key === `${userId} ${shop}` ? shown : undefined
}

async function read({ response }: Early) {
  const { code, data } = await (await response).clone().json()
  // Why not, the app will say.
  if (code !== '0000000') throw new Error(code)
  return data
}

async function asked(): Promise<Shown> {
  const [header, { list }] = await Promise.all(early!.map(read))
  return { header, rows: list, extras: {} }
}

async function draw() {
  const { userInfo: user, carNum: pieces = 0, visitorNum = 0 } = JSON.parse(localStorage.state)
  const shown = lastSeen(user.userId) ?? (await asked())
  const phone = document.querySelector<HTMLElement>('#phone')!
  // The app was quicker.
  if ('app' in phone.dataset) return
  phone.innerHTML = ssrRenderComponent(
    FirstLook as never,
    { ...shown, rows: shown.rows.map(productOf), user, pieces, visitorNum },
    null,
  )
  phone.addEventListener('click', ({ target }) => {
    phone.querySelector('.pressed')?.classList.remove('pressed')
    // The button stays pressed until the app answers.
    ;(target as Element).closest('button, article')?.classList.add('pressed')
  })
  phone.addEventListener('submit', (event) => event.preventDefault())
}
const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
// The page lets the app begin after it, or without it.
if (early) Object.assign(globalThis, { look: draw().then(painted, () => {}) })
