/*
 * Keeps, for each shop's code, the walls and tables its pictures may use and a mark for whose
 * clothes it sells. `lookOf` is the way in: it answers the entry for a code, or that of `LX` when
 * there is none. The colours stay hex strings here, and nothing is painted.
 */
import type { Ground } from './shots/grounds'

/** Before which walls and on which tables a shop takes its pictures. */
export interface Look {
  /**
   * Complete grounds, each with its own surface, colour and perhaps light.
   */
  walls: Ground[]
  floors: Ground[]
  /** Who wears its clothes; nobody wears those for children. */
  men?: true
  /**
   * Either `true` or left out, so a plain truth test is enough.
   */
  children?: true
}

/**
 * Shortens the table below and serves floors as well as walls. Without a third argument `light` is
 * undefined, which `cover` paints as an evenly lit ground.
 */
const wall = (surface: Ground['surface'], colour: string, light?: Ground['light']): Ground => ({
  surface,
  colour,
  light,
})

/**
 * Keyed by plain strings, so the compiler doesn't notice a misspelt code; such a shop would
 * quietly get the look of `LX`.
 */
const looks: Record<string, Look> = {
  /** A flat with morning sun. */
  LX: {
    walls: [
      wall('plaster', '#e6ddd0', 'leaves'),
      wall('plaster', '#c3c9bd', 'window'),
      wall('plaster', '#a08d7c'),
      wall('plaster', '#d9b9a6'),
      wall('plaster', '#b4bbbf'),
      wall('plaster', '#d6c59f'),
    ],
    floors: [
      wall('sheet', '#e9e3d9'),
      wall('planks', '#c19a70'),
      wall('sheet', '#b9a897'),
      wall('sheet', '#b8c4b6'),
      wall('planks', '#8a6244'),
      wall('marble', '#e4dfd8'),
    ],
  },
  /** The studio of a company. */
  YS: {
    walls: [
      wall('paper', '#dfe3e7'),
      wall('paper', '#b9c3cd'),
      wall('paper', '#7b8897'),
      wall('paper', '#d8cfc4'),
    ],
    floors: [
      wall('paper', '#d3d9de'),
      wall('concrete', '#b7bbbe'),
      wall('planks', '#9c8064'),
      wall('sheet', '#dcd5cb'),
    ],
  },
  CN: {
    men: true,
    walls: [
      wall('concrete', '#a7a8a5'),
      wall('concrete', '#7d807f', 'window'),
      wall('concrete', '#c9c7c1'),
      wall('concrete', '#565a5c'),
    ],
    floors: [wall('planks', '#7c5f48'), wall('concrete', '#b4b3ae'), wall('concrete', '#63686a')],
  },
  QH: {
    children: true,
    walls: [
      wall('paper', '#f3d9c0'),
      wall('paper', '#c5ddd5'),
      wall('paper', '#f1dd9f'),
      wall('paper', '#c6d7ea'),
    ],
    floors: [wall('planks', '#dcbb8e'), wall('paper', '#f0cfcb'), wall('paper', '#b6d2c8')],
  },
  /** A stall in a market hall. */
  GZ: {
    walls: [
      wall('tiles', '#dfe2df'),
      wall('paper', '#dcd9d2'),
      wall('tiles', '#b9c4c6'),
      wall('paper', '#a9a49b'),
    ],
    floors: [
      wall('planks', '#b98f63'),
      wall('tiles', '#cfd3d1'),
      wall('paper', '#bdb6aa'),
      wall('sheet', '#d9cfc6'),
    ],
  },
  LZ: {
    walls: [
      wall('plaster', '#cbbda9', 'window'),
      wall('plaster', '#65756a'),
      wall('plaster', '#d9d2c6'),
      wall('plaster', '#8a7a68'),
    ],
    floors: [wall('planks', '#8f6541'), wall('planks', '#6b4a31'), wall('planks', '#b78d61')],
  },
  BB: {
    walls: [
      wall('paper', '#dfb093'),
      wall('paper', '#9cb4c2'),
      wall('paper', '#d6cfc2'),
      wall('paper', '#a3b295'),
    ],
    floors: [wall('paper', '#e3c19f'), wall('concrete', '#c1c3c2'), wall('paper', '#c9cfb9')],
  },
  SG: {
    walls: [
      wall('plaster', '#e4d2c9', 'leaves'),
      wall('plaster', '#cfc6c0'),
      wall('plaster', '#8d5f60'),
      wall('plaster', '#b5beb6', 'window'),
    ],
    floors: [wall('marble', '#e9e5e0'), wall('velvet', '#5d7a74'), wall('velvet', '#a9737a')],
  },
}

/**
 * `LX` has to stay in the table, because the `!` merely promises the compiler that it is there.
 * The entry itself is handed out, not a copy, so a caller that changed its lists would change them
 * for every later picture.
 */
export const lookOf = (shop: string) => looks[shop] ?? looks.LX!
