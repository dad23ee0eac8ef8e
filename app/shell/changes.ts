import { watchEffect } from 'vue'
import { barOf } from './bar'
import { ask } from './feedback'
import { same } from './same'
import { currentScreen, onBackAsked } from './screen'

/**
 * The bar's button that finishes is pale until `typed` differs from `kept`, by default from what it
 * was at first. What isn't there yet is undefined.
 */
export function showChanges(typed: () => unknown, kept?: () => unknown) {
  const bar = barOf(currentScreen())
  if (!bar.buttons.some(({ finishes }) => finishes)) return
  let first: string | undefined
  watchEffect(() => {
    const now = typed()
    if (now === undefined) return (bar.changed = false)
    first ??= JSON.stringify(now)
    bar.changed = kept ? !same(now, kept()) : JSON.stringify(now) !== first
  })
}

/** A back asks first while what is on the screen differs from what would be left without it. */
export function askBeforeLoss(
  typed: () => unknown,
  kept: () => unknown,
  question = '修改还没有保存，确定离开吗？',
) {
  showChanges(typed, kept)
  onBackAsked(() => same(typed(), kept()) || ask(question, { ok: '离开', cancel: '继续编辑' }))
}
