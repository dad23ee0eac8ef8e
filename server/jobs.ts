import type { Db } from './db/connection'
import { forgetAnswers } from './db/once'
import { askCouriers } from './domain/orders/followedParcels'
import { moveParcels } from './domain/orders/playedCouriers'
import { endForgottenCases, payForgottenRefunds } from './domain/orders/afterSale'
import { closeUnpaidOrders } from './domain/orders/end'
import { receiveForgotten } from './domain/orders/ship'
import { endUnsent } from './domain/orders/unsent'
import { endForgottenApplications } from './domain/partners/applications'
import { endForgottenTrades } from './domain/teams/allocation'
import { compareBooks } from './domain/wallet/compareBooks'
import { settleForgottenDebts } from './domain/wallet/debts'
import { askForPayments } from './domain/wallet/hearPayment'
import { sendRefunds } from './domain/wallet/refunds'
import { eraseRemovedAccounts } from './domain/accounts/removal'
import { sumStock } from './domain/products/stockSums'
import { forgetOldTries } from './domain/accounts/tries'
import { logError } from './log'
import { forgetBrokenUploads } from './media/store'
import { tidyFiles } from './media/unnamed'
import { forgetSubscriptions, sendWaiting } from './push/push'
import { sendAgainInWechat } from './push/wechat'
import { keepHealth } from './providers/health'
import { forgetOldSessions } from './sessions'

type Job = (db: Db) => Promise<unknown>

/**
 * The work of every minute. Several processes may run the same job at once. Those of a line wait for
 * each other, so whoever asks a service outside, which can be slow, stands in a line of its own.
 */
const lines: Job[][] = [
  [
    closeUnpaidOrders,
    moveParcels,
    receiveForgotten,
    endForgottenTrades,
    endForgottenApplications,
    endUnsent,
    endForgottenCases,
    payForgottenRefunds,
    settleForgottenDebts,
    forgetOldSessions,
    forgetOldTries,
    eraseRemovedAccounts,
    forgetBrokenUploads,
    tidyFiles,
    forgetSubscriptions,
    forgetAnswers,
    sumStock,
    keepHealth,
  ],
  [askForPayments, sendRefunds, compareBooks],
  [askCouriers],
  [sendAgainInWechat],
  [sendWaiting],
]

async function runAll(db: Db, which: Job[], isEnough = () => false) {
  for (const job of which)
    if (!isEnough()) await job(db).catch((error) => logError(job.name, error))
}

export const runJobs = (db: Db) => runAll(db, lines.flat())

export function startJobs(db: Db) {
  let ending = false
  const stops = lines.map((which) => {
    let running: Promise<void> | undefined
    const timer = setInterval(() => {
      running ??= runAll(db, which, () => ending).finally(() => (running = undefined))
    }, 60_000)
    return async () => {
      clearInterval(timer)
      await running
    }
  })
  return () => {
    ending = true
    return Promise.all(stops.map((stop) => stop()))
  }
}
