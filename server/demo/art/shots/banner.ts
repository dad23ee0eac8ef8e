/*
 * Paints a banner on a relief: a scene from about the middle to the right, and a slogan at the
 * left. The number of clothes shown and `kind` decide between a rail, dressed figures, folded
 * pieces and podiums. Each branch lays its ground first, since what follows goes on top of it, and
 * the slogan is written last.
 */
import { box, oval } from '../camera/curves'
import { brightness, hex, mix, named } from '../camera/dyes'
import type { Colour, Relief } from '../camera/relief'
import { things } from '../products/things'
import { foldedPiece } from './folded'
import { cover, podium, room, type Ground } from './grounds'
import { props } from './props'
import { clothesOf, dressable, dressed, rail, type Shown } from './shopWindow'

const slogans = [
  ['本周上新', '实拍现货 · 当天发出'],
  ['人气热卖', '回头客都在买'],
  ['关注有礼', '新款先看 · 老客专享'],
] as const

function slogan(relief: Relief, kind: number, colour: Colour) {
  const { width, height } = relief
  const [big, small] = slogans[kind % slogans.length]!
  // Dark ink goes on colours brighter than 0.62, pale ink on the rest, so the colour passed in has
  // to be that of the ground really laid.
  const ink = brightness(colour) > 0.62 ? '#3c2f28' : '#fdfaf5'
  relief.write(big, width * 0.06, height * 0.47, height * 0.165, {
    align: 'start',
    bold: true,
    colour: ink,
  })
  relief.write(small, width * 0.062, height * 0.64, height * 0.066, {
    align: 'start',
    colour: ink,
    opacity: 0.8,
  })
  relief.lay(box(width * 0.063, height * 0.72, width * 0.055, height * 0.012), {
    colour: hex('#d9562b'),
  })
}

export function banner(relief: Relief, shown: Shown[], wall: Ground, floor: Ground, kind: number) {
  const { width, height } = relief
  // With two clothes or fewer the podiums are used whatever `kind` is.
  const clothes = clothesOf(shown).length > 2
  const tone = hex(wall.colour)
  if (clothes && kind === 0) {
    cover(relief, wall, kind)
    rail(relief, shown, width * 0.42, width * 0.98, height * 0.14, height * 1.08)
  } else if (clothes && kind === 1) {
    room(relief, wall, floor, height * 0.84, kind)
    dressable(shown).forEach((one, i) => {
      const x = width * (0.52 + i * 0.175)
      dressed(relief, one, x, height * (0.98 + (i % 2) * 0.03), height / 200, i)
    })
  } else if (clothes) {
    cover(relief, floor, kind)
    // The cut to three keeps `i` inside the list of turns below.
    clothesOf(shown)
      .filter(({ piece }) => piece.hangs === 'waist' || piece.length < 80)
      .slice(0, 3)
      .forEach(({ piece, colour }, i) =>
        relief.at(
          {
            x: width * (0.53 + i * 0.185),
            y: height * (0.17 + (i % 2) * 0.05),
            scale: height / 56,
            turn: [-5, 3, -3][i]!,
          },
          () => foldedPiece(relief, piece, colour, i + 2),
        ),
      )
    relief.at({ x: width * 0.4, y: height * 0.9, scale: height / 60, turn: -48 }, () =>
      props.eucalyptus(relief),
    )
    // The ground here is the floor's, so the ink is judged against it; returning avoids a second
    // slogan from the last line.
    return slogan(relief, kind, hex(floor.colour))
  } else {
    room(relief, wall, floor, height * 0.7, kind)
    const stands = shown.slice(0, 3)
    stands.forEach(({ design, colour }, i) => {
      const thing = things[design]
      // Clothes are skipped but keep their index, so their place stays empty.
      if (thing.kind === 'clothes') return
      const x = width * (0.5 + i * 0.19)
      const foot = height * [0.8, 0.68, 0.84][i]!
      const wide = width * 0.085
      relief.at({ x, y: foot }, () =>
        podium(
          relief,
          wide,
          height * [0.12, 0.22, 0.1][i]!,
          mix(tone, hex(floor.colour), 0.4 + i * 0.2),
        ),
      )
      // The tighter limit wins: on 1000 by 400, a thing 20 high and 30 wide gets min(200 / 20, 153
      // / 30) = 5.1.
      const scale = Math.min((height * 0.5) / thing.high, (wide * 1.8) / thing.wide)
      relief.at(
        {
          x,
          y: thing.kind === 'lies' ? foot - (thing.high * scale) / 2 : foot + wide * 0.05,
          scale,
          depth: 0.25,
        },
        () => {
          relief.shade(oval(0, 0, thing.wide * 0.42, thing.wide * 0.04), 0.6, thing.wide * 0.03)
          thing.draw(relief, named(colour))
        },
      )
    })
  }
  slogan(relief, kind, tone)
}
