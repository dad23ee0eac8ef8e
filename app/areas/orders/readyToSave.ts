import { otherTotal } from '@contract/rules/bill'
import { tell } from '@/shell/feedback'

interface Bill {
  /** What stands on the screen, in cents. */
  total(): number
  /** Asks for what the sum still lacks, because an answer was lost; false where it can't be had. */
  complete(): Promise<boolean>
}

/** Whether a bill may be saved as whoever tapped has seen it. Where its sum was another one, they see that first. */
export async function readyToSave({ total, complete }: Bill) {
  const shown = total()
  if (!(await complete())) return false
  if (total() === shown) return true
  await tell(otherTotal(total()))
  return false
}
