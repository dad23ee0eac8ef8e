import { settings } from '../settings'
import type { DemoStep } from './world'

/** How the phones of the demo begin; no real one does. */
export const demoPhones = '12'
/** Their password is in these sources: where real people come, nobody signs in with it. */
export const isDemoClosed = settings.production && !settings.demo

interface Seeds {
  after: string[]
  load: () => Promise<{ seed: DemoStep }>
}
const subjects = new Map<string, Seeds>()

/** Names what a subject adds to the demo, and the subjects on whose records that builds. */
export function seeds(subject: string, after: string[], load: Seeds['load']) {
  subjects.set(subject, { after, load })
}

/** The steps of all subjects, each after those on which it builds. */
export async function demoSteps(): Promise<DemoStep[]> {
  const order = new Set<string>()
  const add = (subject: string) => {
    const found = subjects.get(subject)
    if (!found) throw new Error(`no demo of "${subject}"`)
    for (const earlier of found.after) if (!order.has(earlier)) add(earlier)
    order.add(subject)
  }
  for (const subject of subjects.keys()) add(subject)
  const loaded = [...order].map((subject) => subjects.get(subject)!.load())
  return (await Promise.all(loaded)).map(({ seed }) => seed)
}
