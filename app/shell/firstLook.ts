import { nextTick } from 'vue'
import { topScreen } from './stack'

const tappable = 'button, input, article'
const patience = 3000

let stands = () => {}
const homeStands = new Promise<void>((done) => (stands = done))
/** The mall home shows its first products, or why there are none. */
export const noteHome = () => void nextTick(stands)

/**
 * Where the app is mounted. The page may show the home already (`first/look.ts`): the app then is built
 * beside it, and takes its place as soon as it shows the same.
 */
export function placeOfApp() {
  const look = document.querySelector<HTMLElement>('#phone')!
  // A look that comes now comes too late.
  look.dataset.app = ''
  if (!look.querySelector('.screen') || topScreen()?.path !== 'pages/shopMall/index') return look
  const phone = look.cloneNode(false) as HTMLElement
  void takeOver(look, phone)
  return phone
}

async function takeOver(look: HTMLElement, phone: HTMLElement) {
  const late = new Promise((done) => setTimeout(done, patience))
  await Promise.race([homeStands.then(() => decoded(phone)), late])
  // The look is seen before it goes, however quick the app was.
  await new Promise(requestAnimationFrame)

  const { scrollTop } = look.querySelector('.scroller')!
  const typed = look.querySelector('input')!
  const tapped = look.querySelector('.pressed')
  const typing = document.activeElement === typed
  look.replaceWith(phone)
  if (scrollTop) phone.querySelector('.scroller')!.scrollTop = scrollTop
  const field = phone.querySelector('input')
  if (field && typed.value) {
    field.value = typed.value
    field.dispatchEvent(new Event('input'))
  }
  if (typing) field?.focus()
  else if (tapped) sameIn(phone, look, tapped)?.click()
}

/** Pictures that are here already would else be gone for a frame. */
const decoded = (phone: HTMLElement) =>
  Promise.allSettled(
    [...phone.querySelectorAll('img')]
      .filter(({ complete }) => complete)
      .map((one) => one.decode()),
  )

/**
 * The part of the app that stands for this one of the first look. Other goods may lead the list by now, so
 * a card is known by its row.
 */
function sameIn(phone: Element, look: Element, part: Element) {
  const card = part.closest<HTMLElement>('[data-row]')
  const row = card && `[data-row="${CSS.escape(card.dataset.row!)}"]`
  const partsOf = (whole: Element) => [
    ...whole.querySelectorAll<HTMLElement>(row ? `${row}, ${row} :is(${tappable})` : tappable),
  ]
  const place = partsOf(look).indexOf(part as HTMLElement)
  const same = partsOf(phone)[place]
  return part === card || same?.textContent === part.textContent ? same : undefined
}
