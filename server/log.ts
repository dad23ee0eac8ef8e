/**
 * Tells what went wrong, never with what was asked: the values of a failed query are people's
 * phones, codes and amounts.
 */
export function logError(what: string, error: unknown) {
  console.error(`${what}: ${described(error)}`)
}

function described(error: unknown): string {
  if (!(error instanceof Error)) return String(error)
  const [said] = error.message.split('\nparams: ')
  const places = (error.stack ?? '').split('\n').filter((line) => /^\s+at /.test(line))
  const cause = error.cause ? [`because: ${described(error.cause)}`] : []
  return [said, ...places.slice(0, 8), ...cause].join('\n')
}
