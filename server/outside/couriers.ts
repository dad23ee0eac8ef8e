import { Hono } from 'hono'
import type { Connection } from '../db/connection'
import { transaction } from '../db/transaction'
import { hearOfParcel } from '../domain/orders/followedParcels'
import { parsable, textOf, type Incoming } from '../http/form'
import { logError } from '../log'
import { noteAnswer, parcelNotices } from '../providers/health'
import type { CourierService, TraceNotice } from '../providers/kuaidi100'

/** The service that follows parcels tells of them here. */
export const couriers = ({ db }: Connection, service: CourierService) =>
  new Hono<Incoming>().post('/notice', async (c) => {
    const body = await textOf(c.env.incoming, 512 * 1024)
    let notice: TraceNotice
    try {
      notice = service.read(parsable(body))
    } catch {
      logError('a notice about a parcel', 'its signature is wrong')
      return c.json({ result: false }, 403)
    }
    noteAnswer(parcelNotices)
    await transaction(db, (tx) => hearOfParcel(tx, notice))
    return service.heard()
  })
