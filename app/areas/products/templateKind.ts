import { store } from '@/session/store'

/** 1 size charts, 2 after-sale statements: pictures that a shop keeps for many products. */
export function templateKind(type: string | number | undefined) {
  const isChart = String(type ?? 1) !== '2'
  return {
    type: isChart ? 1 : 2,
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
