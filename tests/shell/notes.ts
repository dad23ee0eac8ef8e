/**
 * Collects strings in one shared array and types the `told` event.
 */
declare module '@/shell/events' {
  interface AppEvents {
    told: string
  }
}

export const notes: string[] = []
export const note = (text: string) => void notes.push(text)
