import type { ApiResponse } from '@contract/reply'
import FirstLook from './FirstLook.vue'
import { ssrRenderComponent } from './write'

/**
 * Draws the mall home from the replies that the page has asked for, while the app is on its way. What
 * is tapped meanwhile the app does when it takes over (`takeOver.ts`).
 */
const early = (globalThis as { earlyReplies?: { response: Promise<Response> }[] }).earlyReplies

async function read(reply: { response: Promise<Response> }) {
  const { code, data } = (await (await reply.response).clone().json()) as ApiResponse<any>
  if (code !== '0000000') throw new Error('Refused: the app says why.')
  return data
}

async function draw() {
  if (!early) return
  const [header, { list }] = await Promise.all(early.map(read))
  const phone = document.querySelector<HTMLElement>('#phone')!
  // The app was quicker.
  if ('app' in phone.dataset) return
  const { userInfo: user, carNum = 0, visitorNum = 0 } = JSON.parse(localStorage.state)
  const props = { user, header, rows: list, extras: {}, pieces: carNum, visitorNum }
  phone.innerHTML = ssrRenderComponent(FirstLook as never, props, null)
  phone.addEventListener('click', ({ target }) => {
    phone.querySelector('[data-tapped]')?.removeAttribute('data-tapped')
    ;(target as Element).closest('button, article')?.setAttribute('data-tapped', '')
  })
}
draw().catch((e) => console.warn(e))
