const partsOf = (version: string) => version.split('.').map(Number)

/**
 * The update that a newer version on the server asks for: "full" for a new major or minor number,
 * "resource" for a patch, nothing when it isn't newer.
 */
export function updateOf(installed: string, offered: string): 'full' | 'resource' | undefined {
  const [ours, theirs] = [partsOf(installed), partsOf(offered)]
  const changed = [0, 1, 2].find((part) => (theirs[part] ?? 0) !== (ours[part] ?? 0))
  if (changed === undefined || !((theirs[changed] ?? 0) > (ours[changed] ?? 0))) return undefined
  return changed === 2 ? 'resource' : 'full'
}
