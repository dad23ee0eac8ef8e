import { useGoodsFeed } from './useGoodsFeed'
import { useShopHeader } from './useShopHeader'

/** The shop in view: its head and its goods. */
export const useMallHome = () => ({ ...useShopHeader(), ...useGoodsFeed() })
export type MallHome = ReturnType<typeof useMallHome>
