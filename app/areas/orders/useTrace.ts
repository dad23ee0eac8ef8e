import { ref, watch } from 'vue'
import type { TrackingResult } from '@contract/families/mallOrderApi'
import { wordOf } from '@contract/rules/steps'
import { trackingStates, type TrackingState } from '@contract/rules/tracking'
import { request, succeeded } from '@/server/request'

export interface Parcel {
  logisticsCode: string
  logisticsNumber: string
  phone?: string
}

export interface ParcelTrace {
  /** The receiving address, where it is told. */
  address?: string
  state?: TrackingState
  /** The newest entry first. */
  list: { day: string; clock: string; context: string }[]
}

export const traceFor = (
  address: string | undefined,
  { state, list }: TrackingResult,
): ParcelTrace => ({
  address,
  state: wordOf(trackingStates, state),
  list: list.map(({ time, context }) => {
    const [day = '', clock = ''] = time.split(' ')
    return { day, clock, context }
  }),
})

/** The latest step of the parcel in question. */
export function useLatestStep(wanted: () => { parcel: Parcel; address: string }) {
  const trace = ref<ParcelTrace>()
  let question = 0
  watch(
    wanted,
    async ({ parcel, address }) => {
      const asked = ++question
      const step = await latestStep(parcel, address)
      if (asked === question) trace.value = step
    },
    { immediate: true },
  )
  return trace
}

/** The latest step of a parcel; nothing while there is none. */
export async function latestStep(
  parcel: Parcel,
  address: string,
): Promise<ParcelTrace | undefined> {
  if (!parcel.logisticsCode || !parcel.logisticsNumber) return undefined
  const reply = await request.get('/api/mallOrderApi/doGetKuaiDi', { ...parcel }, { quiet: true })
  if (!succeeded(reply) || !reply.data.list.length) return undefined
  return traceFor(address, { ...reply.data, list: reply.data.list.slice(0, 1) })
}
