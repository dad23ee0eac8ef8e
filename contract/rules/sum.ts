/** Adds up numbers, or what is counted of each row. */
export function sum(numbers: Iterable<number>): number
export function sum<Row>(rows: Iterable<Row>, count: (row: Row) => number): number
export function sum<Row>(rows: Iterable<Row>, count: (row: Row) => number = Number) {
  let total = 0
  for (const row of rows) total += count(row)
  return total
}
