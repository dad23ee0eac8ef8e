import { store } from '@/session/store'

/** 1 size charts, 2 after-sale statements: pictures that a shop keeps for many products. */
export function templateKind(type: 1 | 2 = 1) {
  const isChart = type === 1
  return {
    type,
    title: isChart ? '尺码对照表' : '售后说明',
    /** The one on the product under edit. */
    picture: (): string => (isChart ? store.specs : store.statement),
    /** Puts the picture on the product under edit. */
    use(image: string) {
      if (isChart) store.specs = image
      else store.statement = image
      // These two have no setter, and any commit saves all fields.
      store.commit('SET_POPUP_FIRST', store.popupFirst)
    },
  }
}
