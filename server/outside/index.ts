/*
 * Gathers the routes for visitors from outside into one Hono app. The desk, the shared links, the
 * pictures and the payment pages are mounted in any case; the others depend on providers and
 * settings, which are read once, when outside is called.
 */
import { Hono } from 'hono'
import type { Connection } from '../db/connection'
import { courierService, wechatAccount, wechatSite } from '../providers'
import { wechatProof } from '../providers/wechat'
import { arePaymentsPlayed } from '../providers/paymentWays'
import { settings } from '../settings'
import { cashier } from './cashier'
import { couriers } from './couriers'
import { desk } from './desk'
import { orderCard } from './orderCard'
import { pay } from './pay'
import { posters } from './posters'
import { sharing } from './sharing'
import { transfers } from './transfers'
import { realWechat } from './realWechat'
import { wechat, wechatLive } from './wechat'

/** Pages that stand for the world outside the app. */
export function outside(connection: Connection) {
  const pages = new Hono()
    .route('/desk', desk(connection))
    .route('/', sharing(connection))
    .route('/', orderCard(connection))
    .route('/', posters(connection))
    .route('/', transfers(connection))
    .route('/pay', pay(connection))
  // The cashier has routes just while payments are played, so otherwise its address is not served
  // from here.
  if (arePaymentsPlayed()) pages.route('/outside/cashier', cashier(connection))
  const courier = courierService()
  if (courier) pages.route('/outside/couriers', couriers(connection, courier))
  const isReal = wechatAccount() || wechatSite()
  if (isReal) pages.route('/outside/wechat', realWechat(connection))
  else if (settings.standIns.wechat) pages.route('/outside/wechat', wechat(connection))
  // Not part of the choice above: the live route is there beside the real pages too, if the
  // setting is on.
  if (settings.standIns.wechat) pages.route('/outside/wechat', wechatLive(connection))
  const proof = wechatProof()
  if (proof) pages.get(`/${proof.name}`, (c) => c.text(proof.content))
  return pages
}
