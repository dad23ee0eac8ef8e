import { chooseAction } from '@/shell/feedback'

/** Asks a seller about goods that left unpaid; undefined when the change isn't wanted after all. */
export const askGoodsBack = (title: string) =>
  chooseAction(
    [
      { text: '商品已退回', hint: '库存相应增加', value: 1 },
      { text: '商品未退回', hint: '库存不变', value: 0 },
    ],
    { title },
  )
