export interface Size {
  width: number
  height: number
}
/** How the picture lies under the frame: its scale, and its middle's distance from the frame's. */
export interface Lie {
  scale: number
  x: number
  y: number
}

const largestZoom = 2.5

/** The picture just fills the frame. */
export const filling = (picture: Size, frame: Size): Lie => ({
  scale: Math.max(frame.width / picture.width, frame.height / picture.height),
  x: 0,
  y: 0,
})

/** The nearest lie in which the picture covers the whole frame. */
export function covering(lie: Lie, picture: Size, frame: Size): Lie {
  const least = filling(picture, frame).scale
  const scale = Math.min(Math.max(lie.scale, least), least * largestZoom)
  const room = (side: 'width' | 'height') => Math.max(0, (picture[side] * scale - frame[side]) / 2)
  const within = (value: number, most: number) => Math.min(most, Math.max(-most, value))
  return { scale, x: within(lie.x, room('width')), y: within(lie.y, room('height')) }
}

/** Zooms so that what lies under the fingers stays there; `at` counts from the frame's middle. */
export const zoomed = (lie: Lie, factor: number, at: { x: number; y: number }): Lie => ({
  scale: lie.scale * factor,
  x: at.x + (lie.x - at.x) * factor,
  y: at.y + (lie.y - at.y) * factor,
})

/** The part of the picture inside the frame, in the picture's own pixels. */
export const cutOut = ({ scale, x, y }: Lie, picture: Size, frame: Size) => ({
  left: picture.width / 2 - (x + frame.width / 2) / scale,
  top: picture.height / 2 - (y + frame.height / 2) / scale,
  width: frame.width / scale,
  height: frame.height / scale,
})
