import { ref, watch } from 'vue'
import type { TrackingResult } from '@contract/families/mallOrderApi'
import type { ParcelTrace } from './logistics.vue'
import { request, succeeded } from '@/server/request'

export interface Parcel {
  logisticsCode: string
  logisticsNumber: string
  phone?: string
}

export const traceFor = (addr: string, { state, list }: TrackingResult): ParcelTrace => ({
  addr,
  list: list.map(({ time, context }) => ({ time: time.split(' '), context })),
  delivery_status: state,
})

/** The latest step of the parcel in question. */
export function useLatestStep(asked: () => { parcel: Parcel; address: string }) {
  const trace = ref<ParcelTrace>()
  let question = 0
  watch(
    asked,
    async ({ parcel, address }) => {
      const own = ++question
      const step = await latestStep(parcel, address)
      if (own === question) trace.value = step
    },
    { immediate: true },
  )
  return trace
}

/** The latest step of a parcel; nothing while there is none. */
export async function latestStep(parcel: Parcel, addr: string): Promise<ParcelTrace | undefined> {
  if (!parcel.logisticsCode || !parcel.logisticsNumber) return undefined
  const reply = await request.get('/api/mallOrderApi/doGetKuaiDi', { ...parcel }, { quiet: true })
  if (!succeeded(reply) || !reply.data.list.length) return undefined
  return traceFor(addr, { ...reply.data, list: reply.data.list.slice(0, 1) })
}
