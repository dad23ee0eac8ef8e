import type { RouteRow } from './routeTypes'
import { accountRoutes } from './routes/account'
import { albumRoutes } from './routes/album'
import { mallRoutes } from './routes/mall'
import { ownerRoutes } from './routes/owner'
import { peopleRoutes } from './routes/people'
import { tradeRoutes } from './routes/trade'

/** Every screen that can be opened, by its path. */
export const routes = {
  ...albumRoutes,
  ...mallRoutes,
  ...ownerRoutes,
  ...tradeRoutes,
  ...peopleRoutes,
  ...accountRoutes,
} satisfies Record<string, RouteRow>

export type ScreenPath = keyof typeof routes
