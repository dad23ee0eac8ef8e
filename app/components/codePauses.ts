import { reactive } from 'vue'

/** Until when phones get no other code, whatever it is for. */
export const codePauses = reactive(new Map<string, number>())
