import { reactive } from 'vue'

/** By phone: the time from which another code may be asked for, whatever the last one was for. */
export const codePauses = reactive(new Map<string, number>())
