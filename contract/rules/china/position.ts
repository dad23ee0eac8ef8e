/** In degrees, as Chinese maps count them (GCJ-02): up to 700 m beside what a phone measures. */
export interface Position {
  latitude: number
  longitude: number
}

/** Metres between two points, along the ground. */
export function distance(a: Position, b: Position) {
  const turn = Math.PI / 180
  const half = (angle: number) => Math.sin((angle * turn) / 2) ** 2
  const bow =
    half(b.latitude - a.latitude) +
    Math.cos(a.latitude * turn) * Math.cos(b.latitude * turn) * half(b.longitude - a.longitude)
  return 2 * 6_371_000 * Math.asin(Math.sqrt(bow))
}
