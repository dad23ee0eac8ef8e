/*
 * Starts the app's shell in the test page. One test screen is registered under four paths, the
 * shell's functions are published as `window.shell`, and the stack and tap handling start before
 * the app mounts.
 */
import { createApp } from 'vue'
import App from '@/App.vue'
import '@/theme.css'
import * as events from '@/shell/events'
import * as feedback from '@/shell/feedback'
import { builtIn, loadRest, restLiesIn } from '@/shell/rest'
import * as stack from '@/shell/stack'
import { dropStrayTaps } from '@/shell/strayTap'
import { followAccount } from '@/session/signInFirst'
import { hearOtherTabs, remember, store } from '@/session/store'
import { request } from '@/server/request'
import Screen from './Screen.vue'
import { notes } from './notes'

/** The real shell around screens of the test's own, with its calls within the test's reach. */
for (const path of ['pages/shopMall/index', 'pages/login/login', 'pages/webview', 'pages/test'])
  builtIn.set(path, Screen)
Object.assign(window, {
  shell: { ...stack, ...events, ...feedback, notes, remember, request, store },
})

restLiesIn(() => import('@/restOfApp'))
stack.startStack()
dropStrayTaps()
hearOtherTabs(followAccount)
// Mounting waits for the rest of the app, so `#phone` stays without the app until that import has
// resolved.
void loadRest().then(() => createApp(App).mount('#phone'))
