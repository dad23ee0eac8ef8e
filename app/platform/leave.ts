import { storage } from './storage'

/**
 * Leaves the app for a page of somebody else's, and keeps a note for the one that starts anew when the
 * user is back. A browser that has kept the app shows it as it was; only then this ends.
 */
export async function leaveFor(address: string, note: string, value: unknown) {
  storage.set(note, value)
  location.assign(address)
  // A page whose last pictures come only now says the same, but not that it was kept.
  await new Promise<void>((back) =>
    addEventListener('pageshow', ({ persisted }) => persisted && back()),
  )
  storage.remove(note)
}
