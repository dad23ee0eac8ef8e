import { ref } from 'vue'
import type { LotteryPrize } from '@contract/families/taskRewardApi'
import { onNewDay } from '@/platform/chinaDay'
import { tell, toast, whileBusy } from '@/shell/feedback'
import { onClose, onHide, onShow } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { useReading, whenRead } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { cells, onTick, tick } from './wheel'

const nothing = '谢谢惠顾'
/** Between the beginnings of two draws, in milliseconds. */
const pause = 8000

/** Points for signing in, and the wheel on which they are drawn with. */
export function usePoints() {
  const {
    data: state,
    failed,
    load,
  } = useReading(() => request.get('/api/taskRewardApi/doGetSignIn'))
  const { data: prizes, load: loadPrizes } = useReading(() =>
    request.get('/api/taskRewardApi/doGetPrizeList'),
  )
  // A draw may have been left before its end, or been made on another phone.
  onShow(() => load())
  onNewDay(() => load())
  void loadPrizes()

  const signIn = useSubmitOnce(async () => {
    // A phone that was put away with this screen still shows the day before. `load` would answer nothing:
    // the reply tells the new day, and with that all is read anew.
    const now = state.value?.signIn
      ? (await whileBusy(() => request.get('/api/taskRewardApi/doGetSignIn'))).data
      : await whenRead(
          () => state.value,
          () => failed.value,
        )
    if (!now) return
    if (now.signIn) return toast('今日已经签到过了哦')
    const reply = await whileBusy(() => request.post('/api/taskRewardApi/startRaffle', {}))
    await load()
    if (!succeeded(reply)) return
    toast('签到成功', { icon: 'success' })
  })

  /** The cell that is lit; the next turn begins where the last one ended. */
  const lit = ref(1)
  let timer: ReturnType<typeof setInterval> | undefined
  function stop() {
    clearInterval(timer)
    timer = undefined
  }
  onHide(stop)
  onClose(stop)

  function spin(target: number, { name = nothing }: Partial<LotteryPrize>) {
    let count = 1
    timer ??= setInterval(() => {
      const what = onTick(++count)
      if (what === 'arrive' && lit.value === target) {
        stop()
        void load({ quiet: true })
        if (name === nothing) void tell('', { title: nothing })
        else void tell(`恭喜您抽中${name}`, { title: '中奖啦' })
      } else if (what !== 'rest') lit.value = (lit.value + 1) % cells
    }, tick)
  }

  let begun = -pause
  async function draw() {
    if (performance.now() - begun <= pause) return
    begun = performance.now()
    const won = await whileBusy(() => request.post('/api/taskRewardApi/startRaffle', { type: '1' }))
    if (!succeeded(won)) return void load()
    const target = prizes.value?.list.findIndex(({ id }) => id === won.data.id) ?? -1
    if (target >= 0) return spin(target, won.data)
    // The operator has just changed the wheel.
    await Promise.all([loadPrizes(), load()])
    await tell(`恭喜您抽中${won.data.name}`, { title: '中奖啦' })
  }
  return { state, prizes, signIn, lit, draw }
}
