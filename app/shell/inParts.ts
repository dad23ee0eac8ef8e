/** The rows of a long list, `size` to a part, each for a `WhileNear`. */
export const inParts = <Row>(rows: Row[], size: number): Row[][] =>
  Array.from({ length: Math.ceil(rows.length / size) }, (_, n) =>
    rows.slice(n * size, (n + 1) * size),
  )
