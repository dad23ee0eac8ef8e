/** A watermark as it was placed on a picture. */
export interface Watermark {
  /** 1 text, 2 picture, 3 the seller's code. */
  type: number | string
  /** The text, or the key of the stored picture. */
  content: string
  /** 1 top left, 2 top right, 3 centre, 4 bottom left, 5 bottom right. */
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

/** One of a post, as its form sends it. */
export interface PlacedWatermark extends Omit<Watermark, 'type' | 'sorting' | 'size'> {
  type: '1' | '2' | '3'
  sorting: '1' | '2' | '3' | '4' | '5'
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
