import type { Component } from 'vue'
import { accountsRoutes } from './accounts/routes'
import { addressesRoutes } from './addresses/routes'
import { albumRoutes } from './album/routes'
import { billingRoutes } from './billing/routes'
import { chatRoutes } from './chat/routes'
import { companyRoutes } from './company/routes'
import { goodsMapRoutes } from './goodsMap/routes'
import { marketingRoutes } from './marketing/routes'
import { ordersRoutes } from './orders/routes'
import { ownerRoutes } from './owner/routes'
import { partnersRoutes } from './partners/routes'
import { peopleRoutes } from './people/routes'
import { productsRoutes } from './products/routes'
import { sharingRoutes } from './sharing/routes'
import { spacesRoutes } from './spaces/routes'
import { storefrontRoutes } from './storefront/routes'
import { storesRoutes } from './stores/routes'
import { teamsRoutes } from './teams/routes'
import { toolsRoutes } from './tools/routes'
import { walletRoutes } from './wallet/routes'

/** Every screen that can be opened, by its path. */
export const routes = {
  ...accountsRoutes,
  ...addressesRoutes,
  ...albumRoutes,
  ...billingRoutes,
  ...chatRoutes,
  ...companyRoutes,
  ...goodsMapRoutes,
  ...marketingRoutes,
  ...ordersRoutes,
  ...ownerRoutes,
  ...partnersRoutes,
  ...peopleRoutes,
  ...productsRoutes,
  ...sharingRoutes,
  ...spacesRoutes,
  ...storefrontRoutes,
  ...storesRoutes,
  ...teamsRoutes,
  ...toolsRoutes,
  ...walletRoutes,
}

/** The popup windows that rows name. */
export const popups: Record<string, () => Promise<{ default: Component }>> = {
  'popups/classifyShareNew': () => import('./sharing/popups/CategoryShare.vue'),
  'popups/share': () => import('./sharing/popups/Share.vue'),
  'popups/shareNew': () => import('./sharing/popups/AlbumShare.vue'),
  'popups/sharehome': () => import('./sharing/popups/HomeShare.vue'),
}

declare module '@/shell/routes' {
  interface Table {
    rows: typeof routes
  }
}
