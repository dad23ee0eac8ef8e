import { ask } from './feedback'
import { onBackAsked } from './screen'

/** A back asks first while what is on the screen differs from what would be left without it. */
export function askBeforeLoss(
  typed: () => unknown,
  kept: () => unknown,
  question = '修改还没有保存，确定离开吗？',
) {
  onBackAsked(
    () =>
      JSON.stringify(typed()) === JSON.stringify(kept()) ||
      ask(question, { ok: '离开', cancel: '继续编辑' }),
  )
}
