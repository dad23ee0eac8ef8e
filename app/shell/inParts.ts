/**
 * The rows of a long list, `size` to a part, each for a `WhileNear`. A part whose rows are those of
 * `before` is that one: with `v-memo` nothing of it is drawn anew.
 */
export function inParts<Row>(list: Row[], size: number, before: Row[][] = []): Row[][] {
  // Vue would note each row that is looked at in its own list.
  const rows = [...list]
  return Array.from({ length: Math.ceil(rows.length / size) }, (_, n) => {
    const part = rows.slice(n * size, (n + 1) * size)
    const old = before[n]
    return old?.length === part.length && part.every((row, at) => row === old[at]) ? old : part
  })
}
