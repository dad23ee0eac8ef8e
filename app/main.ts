import { createApp } from 'vue'
import MallTabBar from '@/areas/people/MallTabBar.vue'
import { mallTabs } from '@/areas/people/tabs'
import MallHome from '@/areas/storefront/screens/MallHome.vue'
import { answerMissing } from '@/shell/missingCode'
import { builtIn, fetchAhead, loadRest, nextIsThere, restLiesIn } from '@/shell/rest'
import { followAccount } from '@/session/signInFirst'
import { placeOfApp } from '@/shell/firstLook'
import { startStack } from '@/shell/stack'
import { showPresses } from '@/shell/press'
import { dropStrayTaps } from '@/shell/strayTap'
import { tabBars } from '@/shell/tabs'
import { hearOtherTabs } from '@/session/store'
import { whenQuiet } from '@/server/request'
import { writeLog } from '@/platform/log'
import App from './App.vue'
import './theme.css'

builtIn.set('pages/shopMall/index', MallHome)
tabBars.push({ bar: MallTabBar, screens: mallTabs, home: 'pages/shopMall/index' })
restLiesIn(() => import('./restOfApp'))
startStack()
showPresses()
dropStrayTaps()
hearOtherTabs(followAccount)

/** Errors of screens and of work that nobody waits for all come by here. */
function unexpected(error: unknown) {
  void answerMissing(error)
  writeLog(`页面错误${error instanceof Error ? error.stack : String(error)}`)
}
addEventListener('error', ({ error }) => unexpected(error))
addEventListener('unhandledrejection', ({ reason }) => unexpected(reason))

const app = createApp(App)
app.config.errorHandler = reportError
app.mount(placeOfApp())

// Whatever the first screen can do without waits until that has its data.
async function finishStart() {
  await whenQuiet()
  await loadRest()
  const { launch } = await import('@/launch')
  await launch()
  // Where most taps of the home lead.
  await whenQuiet()
  await fetchAhead(['pages/shopMall/cheap/pro_detail', ...mallTabs])
}
// Without a connection each part is asked for again when it is needed.
finishStart()
  .catch((error) => console.warn(error))
  .finally(() => (nextIsThere.value = true))
