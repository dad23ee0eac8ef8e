/** A text, a picture, or the code of the seller's album; with the codes of the wire. */
export const watermarkKinds = { text: '1', picture: '2', code: '3' } as const
/** Where it stands on a picture, with the codes of the wire. */
export const watermarkPlaces = {
  topLeft: '1',
  topRight: '2',
  centre: '3',
  bottomLeft: '4',
  bottomRight: '5',
} as const

/** A watermark as it was placed on a picture. */
export interface Watermark {
  /** A code of `watermarkKinds`. */
  type: number | string
  /** The text, or the key of the stored picture. */
  content: string
  /** A code of `watermarkPlaces`. */
  sorting: number | string
  /** Six digits, with or without "#". */
  color?: string
  /** Of the letters, in units of which a picture is 750 wide. */
  size?: number | string
  /** 0 to 100. */
  shadow?: number | string
  /** In per cent: 100 covers, 0 can't be seen. */
  transparency?: number | string
  /** By how many degrees a text is turned, clockwise. */
  rotate?: number | string
}

/** A watermark of a post, as its form sends it. */
export interface PlacedWatermark extends Omit<Watermark, 'type' | 'sorting' | 'size'> {
  type: (typeof watermarkKinds)[keyof typeof watermarkKinds]
  sorting: (typeof watermarkPlaces)[keyof typeof watermarkPlaces]
  size?: string
}

/** The box in which a text of this size lies once it is turned. */
export function turnedBox(width: number, height: number, degrees: number) {
  const [across, up] = [Math.cos, Math.sin].map((of) => Math.abs(of((degrees * Math.PI) / 180)))
  return { width: width * across! + height * up!, height: width * up! + height * across! }
}

/** In the same units: the side of a picture or code, and its distance from the edge. */
export const watermarkPicture = 150
export const watermarkEdge = 24
