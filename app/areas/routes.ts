/*
 * Joins the tables of the areas into one of screens and one of popup windows, and hands the types
 * of both to the shell. A new row in an area's table shows up here by itself, but a new area has
 * to be imported and spread. Paths must differ between areas: with spreading, a later row silently
 * replaces an earlier one of the same path.
 */
import { accountsRoutes } from './accounts/routes'
import { addressesRoutes } from './addresses/routes'
import { albumPopups, albumRoutes } from './album/routes'
import { billingRoutes } from './billing/routes'
import { chatRoutes } from './chat/routes'
import { companyRoutes } from './company/routes'
import { goodsMapRoutes } from './goodsMap/routes'
import { marketingRoutes } from './marketing/routes'
import { ordersPopups, ordersRoutes } from './orders/routes'
import { ownerRoutes } from './owner/routes'
import { partnersRoutes } from './partners/routes'
import { peopleRoutes } from './people/routes'
import { productsRoutes } from './products/routes'
import { sharingPopups, sharingRoutes } from './sharing/routes'
import { spacesRoutes } from './spaces/routes'
import { storefrontRoutes } from './storefront/routes'
import { storesRoutes } from './stores/routes'
import { teamsPopups, teamsRoutes } from './teams/routes'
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

/** Every popup window that a screen can show, by its path. */
export const popups = {
  ...albumPopups,
  ...ordersPopups,
  ...sharingPopups,
  ...teamsPopups,
}

/**
 * Merges into the shell's `Table` for the type checker alone; nothing of it runs. `typeof` carries
 * the exact paths along.
 */
declare module '@/shell/routes' {
  interface Table {
    rows: typeof routes
    windows: typeof popups
  }
}
