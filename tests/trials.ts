/** Numbers that follow from a seed. */
function numbersFrom(seed: number) {
  let last = seed % 2147483647 || 1
  return () => (last = (last * 48271) % 2147483647)
}

/**
 * Plays lives by chance, each a row of numbers from which `play` chooses what is done. It answers what is wrong, with
 * all that was done before; the first such life is played again with ever less in it. Nothing where all is right.
 */
export async function findFault(
  play: (deeds: number[]) => Promise<string | undefined>,
  { seed = Date.now() % 1_000_000, lives = 100, deeds = 15 } = {},
) {
  const next = numbersFrom(seed)
  for (let life = 1; life <= lives; life++) {
    let left = Array.from({ length: deeds }, next)
    let fault = await play(left)
    if (!fault) continue
    for (let size = Math.ceil(left.length / 2); size; size = size > 1 ? Math.ceil(size / 2) : 0)
      for (let at = 0; at < left.length;) {
        const fewer = left.toSpliced(at, size)
        const still = await play(fewer)
        if (still) [left, fault] = [fewer, still]
        else at += size
      }
    return `seed ${seed}, life ${life}:\n${fault}`
  }
  return undefined
}

/** Draws one thing after the other from the number of a deed. */
export function lots() {
  let number = 0
  function any(most: number) {
    const drawn = number % most
    number = Math.floor(number / most)
    return drawn
  }
  return {
    any,
    one: <T>(list: readonly T[]) => list[any(list.length)]!,
    /** From here on it draws from the number of another deed. */
    begin: (drawn: number) => void (number = drawn),
  }
}

/** Does what each number says, and looks around after it; answers the first surprise, behind all that was done. */
export async function playDeeds(
  numbers: number[],
  { begin, one }: ReturnType<typeof lots>,
  deeds: Record<string, () => Promise<string | undefined>>,
  surprise: () => Promise<string | undefined>,
) {
  const told: string[] = []
  for (const number of numbers) {
    begin(number)
    const deed = one(Object.keys(deeds))
    try {
      const done = await deeds[deed]!()
      if (done) told.push(done)
      const fault = await surprise()
      if (fault) return [...told, fault].join('\n')
    } catch (error) {
      return [...told, `${deed}: ${(error as Error).message}`].join('\n')
    }
  }
  return undefined
}
