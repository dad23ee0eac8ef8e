/** Ends a `fetch` after so many milliseconds; phones of 2022 have no signal that does so by itself. */
export function timeLimit(milliseconds: number): AbortSignal {
  const limit = new AbortController()
  setTimeout(() => limit.abort(), milliseconds)
  return limit.signal
}
