/*
 * Builds shoes out of overlapping pieces, each a closed outline or a widened line laid on a
 * relief. The table at the end maps a style to a function of relief and colour; it picks materials
 * and measures, then either calls one of the four shared builders or lays its own pieces. Builders
 * work from the inside out: lining or tongue first, then the upper, then panels, laces and sole.
 * Moving a call therefore changes what covers what. Outlines are fixed numbers, and neighbouring
 * pieces repeat each other's points, so an edge that moves has to move in both.
 */
import { band, box, line, oval, shape } from '../camera/curves'
import { hex, mix, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { fabrics } from './fabrics'
import { contrast, dark, laces, lining, part, seam, upper, white } from './shoeParts'
import { stuffs } from './stuffs'
import { stitches } from './trims'

/**
 * Raises the whole shoe by high while the ground stays put: points at the top move by all of it,
 * points near the sole by 0.6 or 0.7 of it, and the underside not at all. With 2.4, the heel's top
 * goes from -15 to -17.4, but the sole's upper edge at x 0 from -2.6 to -4.04.
 */
function trainer(
  relief: Relief,
  colour: Colour,
  {
    cloth,
    high,
    foam = white,
    panel,
  }: { cloth: Material; high: number; foam?: Colour; panel: Material },
) {
  const side = contrast(colour)
  relief.lay(
    shape(
      `-11.6,${-13 - high} -7,${-11.4 - high} -2,${-14.6 - high} -1,${-10 - high} -11,${-9 - high}`,
    ),
    stuffs.mesh(times(colour, 0.45)),
    { thick: 0.3, edge: 0.6 },
  )
  // Laid before the upper, so that its lower part disappears under it and the rest stands out
  // above the opening.
  part(
    relief,
    `-3.4,${-17.4 - high}! 0.2,${-16.8 - high} 5,${-11 - high}! 0,${-9.6 - high}!`,
    fabrics.cotton(mix(colour, side, 0.25)),
    0.5,
  )
  // No bend is passed, so this upper gets no toe creases.
  upper(
    relief,
    shape(
      `-13.4,${-15 - high}! -11.2,${-15.2 - high} -7.6,${-11.8 - high} -2.4,${-14.4 - high}! 3.6,${-11 - high} 9.4,${-7.6 - high} 14,${-6 - high * 0.8} 15.6,${-2.4 - high * 0.6}! 0,${-1.6 - high * 0.6} -14,${-2 - high * 0.6}! -14.6,${-8 - high}`,
    ),
    cloth,
    { puff: 3.4 },
  )
  // The points at 14 and 15.6 are those of the upper's own outline, scaled by high in the same
  // way; otherwise the toe panel would part from the edge it covers.
  part(
    relief,
    `9,${-7.8 - high} 14,${-6 - high * 0.8} 15.6,${-2.4 - high * 0.6}! 6,${-2.2 - high * 0.6}! 7,${-5 - high}`,
    panel,
  )
  part(
    relief,
    `-13.4,${-13 - high} -9.6,${-9 - high} -5,${-4 - high * 0.7} -4.4,${-2 - high * 0.6}! -14,${-2 - high * 0.6}! -14.5,${-8 - high}`,
    panel,
  )
  part(
    relief,
    `-2.4,${-14.2 - high}! 3.6,${-10.8 - high} 8.2,${-8.4 - high}! 6.4,${-7.2 - high} 1.6,${-9.4 - high} -3.4,${-12 - high}!`,
    panel,
  )
  // Both slanted stripes share this material, in the shade that contrasts with the shoe.
  const bright: Material = { colour: side, shine: 0.25, rough: 0.4 }
  part(
    relief,
    `-7,${-4.4 - high * 0.8}! -1,${-6.4 - high} 2.6,${-9.4 - high}! 3.8,${-8.8 - high}! 0.6,${-5 - high} -5,${-2.4 - high * 0.7}!`,
    bright,
    0.25,
  )
  part(
    relief,
    `-2.6,${-3 - high * 0.7}! 2,${-5 - high} 5.4,${-8 - high}! 6.4,${-7.5 - high}! 3.6,${-4 - high} 0,${-2 - high * 0.6}!`,
    bright,
    0.25,
  )
  seam(relief, `7.4,${-2.8 - high * 0.6} 7.6,${-5 - high} 9.4,${-7.2 - high}`, times(colour, 0.6))
  // Runs from the toe end up to the ankle; its five rows start at x 5.4, 3.7, 2, 0.3 and -1.4.
  laces(relief, [5.4, -9.6 - high], [-1.4, -13.4 - high], 5, side)
  // The padded collar retraces the top edge of the upper, so a change to that edge belongs here
  // too.
  relief.lay(
    band(
      line(`-13.4,${-15 - high} -11.2,${-15.2 - high} -7.6,${-11.8 - high} -2.8,${-14 - high}`),
      0.6,
    ),
    panel,
    { thick: 0.5, edge: 0.7, cling: 0.4 },
  )
  const sole = stuffs.rubber(foam)
  // The sole goes on late, since it has to hide the lower rim of the upper and panels. At x 0 its
  // top lies 1 above the upper's bottom edge whatever high is, as both move by 0.6 of it.
  relief.lay(
    shape(
      `-15.2,${-4.6 - high * 0.7} -9,${-3.6 - high * 0.7} 0,${-2.6 - high * 0.6} 8,${-3 - high * 0.6} 15.4,${-4 - high * 0.6} 17,${-3.6 - high * 0.5}! 15.6,-1.4 11,-0.2 0,0 -13,-0.1 -15.4,-1.8`,
    ),
    sole,
    { thick: 0.9, edge: 1.6, lift: 0.3, relief: (x, y) => noise(x / 6, y / 2) * 0.1 },
  )
  // A negative height presses a groove along the sole, where the positive folds elsewhere raise a
  // ridge.
  relief.fold(
    line(`-15,${-2.4 - high * 0.3} -4,${-1.6 - high * 0.3} 6,${-1.4 - high * 0.2} 15.6,-2.6`),
    0.4,
    -0.28,
    { pulled: false },
  )
  // Blocks 1.1 wide every 1.5 leave gaps of 0.4. The last of the 18 starts at 12.5, because 14 is
  // already outside the loop.
  for (let x = -13; x < 14; x += 1.5)
    relief.lay(box(x, -0.75, 1.1, 0.75, 0.2), stuffs.rubber(mix(dark, colour, 0.35)), {
      thick: 0.2,
      edge: 0.3,
      cling: 0.5,
    })
}

/**
 * Takes colour beside the material because the edging needs a plain colour to darken. The lining
 * is laid before the upper, which leaves it showing just along the opening.
 */
function heel(relief: Relief, colour: Colour, material: Material, sole: Colour) {
  relief.lay(
    shape('-9.4,-9.6! -7.6,-9! -8.9,-4 -9.6,0! -10.7,0! -11.4,-6 -12.4,-10.5!'),
    material,
    { thick: 0.5, edge: 0.8 },
  )
  // The spread comes first so that the shine of 0.6 replaces the one smooth brings along.
  relief.lay(
    shape('-12,-10.2 -6,-10 0,-5.6 6,-1.2 11,-0.2 14.6,-0.5! 14,0 9,0.1 4.4,-0.2 -1,-4 -7,-8.6!'),
    { ...stuffs.smooth(sole), shine: 0.6 },
    { thick: 0.4, edge: 0.5 },
  )
  relief.lay(
    shape('-11.2,-15.4 -7,-11.6 0,-6.8 6.4,-5.6 5.6,-3.4 -2,-6 -9,-10.6'),
    stuffs.smooth(lining),
    { thick: 0.2, edge: 0.5 },
  )
  relief.lay(
    shape(
      '-11.4,-16.6! -8.6,-13 -2,-8 4,-5.4 7.6,-6.2! 11,-4.4 14.8,-1.2 14.4,-0.3! 8,-0.9 4,-1.8 -1,-5.8 -6,-9.6 -12.4,-10.3! -12.8,-13.6',
    ),
    material,
    { puff: 1.8, thick: 0.3, edge: 0.6 },
  )
  // Follows the upper's top edge in the same material at 0.75 of its colour, so the opening gets a
  // fine dark rim.
  relief.lay(
    band(line('-11.4,-16.4 -8.6,-12.9 -2,-7.9 4,-5.3 7.4,-6'), 0.16),
    { ...material, colour: times(colour, 0.75) },
    { thick: 0.2, edge: 0.2, cling: 0.8 },
  )
}

/**
 * Draws laced and unlaced boots from one outline. The shaft is measured down from the top, which
 * is -tall, while the foot below about -11 is fixed; fur and lace each switch on their own pieces.
 */
function boot(
  relief: Relief,
  leather: Material,
  {
    tall,
    sole,
    heelHigh = 3,
    fur,
    lace,
  }: { tall: number; sole: Colour; heelHigh?: number; fur?: Colour; lace?: Colour },
) {
  const colour = leather.colour
  const top = -tall
  // The dark oval is the inside seen through the opening. It takes the fur's colour if there is
  // fur and the lining's otherwise, and must come before the upper that covers its front.
  relief.lay(oval(-6.6, top, 5.8, 1), { colour: times(fur ?? lining, 0.45) })
  // The Math.min calls keep the shaft's bends above the foot on low boots. With tall 18, three
  // quarters would be -13.5, so -14 is used; with tall 25 it is -18.75.
  upper(
    relief,
    shape(
      `-12.4,${top}! -6.6,${top + 1} -1,${top}! -0.6,${Math.min(-14, top * 0.75)} 1.4,-11.4 6.4,-8.6 12.4,-7.2 15,-3 14.6,-1.6! 0,-1.6 -12,-1.6! -12.8,-6 -11.8,${Math.min(-10, top * 0.55)} -12.5,${top * 0.82}`,
    ),
    leather,
    { puff: 4.4, bend: 6 },
  )
  // These ridges sit at fixed heights above the floor and do not move with tall.
  for (const [x, y] of [
    [-10, -12],
    [-11, -15],
    [-10.4, -18],
  ] as const)
    relief.fold(line(`${x},${y} ${x + 5},${y + 2} ${x + 11},${y - 1}`), 1.8, 0.7, { pulled: false })
  relief.fold(line(`-6.4,${top + 1} -6.8,-14 -8,-2`), 0.35, -0.18, { pulled: false })
  // The fur straddles the rim, from 1.4 above the top to 3 below it, and hides the edge of shaft
  // and opening.
  if (fur)
    relief.lay(
      shape(
        `-13.4,${top - 1.4} -6.6,${top - 0.6} -0.2,${top - 1.4} -0.2,${top + 2.2} -6.6,${top + 3} -13.4,${top + 2.2}`,
      ),
      {
        colour: fur,
        fuzz: 1,
        grain: (x, y) => 0.3 * noise(x * 2.4, y * 1.7) + 0.2 * noise(x * 5, y * 4),
      },
      { thick: 1.2, edge: 1.8, lift: 0.6 },
    )
  // A boot without lace gets the strip down its side instead, and that includes the one with fur.
  if (lace) {
    part(
      relief,
      `-1.4,${top + 0.4}! 1.2,${top * 0.6} 7,-8.4! 4.4,-6.4! -2.4,-11.6 -4.6,${top + 1}!`,
      { ...leather, colour: times(colour, 0.9) },
    )
    // The number of rows grows with the shaft: tall 18 divided by 2.6 is 6.92, which rounds to 7.
    laces(relief, [4.4, -9], [-1.6, top + 2.4], Math.round(tall / 2.6), lace, 2.6)
    relief.lay(
      band(line(`-12.6,${top + 0.4} -6.6,${top + 1.4} -2.4,${top + 0.6}`), 1),
      stuffs.suede(times(colour, 0.7)),
      { thick: 0.8, edge: 1, cling: 0.4 },
    )
    part(relief, '8.6,-8.2 12.6,-7.1 15,-3 14.6,-1.6! 7.4,-1.6!', {
      ...leather,
      colour: times(colour, 0.82),
    })
    seam(relief, '8.2,-2 9.2,-7.6', times(colour, 1.5))
    seam(relief, '-11.8,-9 -6,-6.6 -4.8,-2', times(colour, 1.5))
  } else {
    // Two bands on one path, a wide dark one and then a narrow brass one, leave a dark margin on
    // both sides. Both need the same points.
    relief.lay(
      band(line(`-11,${top + 1.6} -11.2,-4`), 0.4),
      { colour: hex('#3d3a38') },
      { cling: 0.7 },
    )
    relief.lay(
      band(line(`-11,${top + 1.6} -11.2,-4`), 0.16),
      { ...stuffs.brass, grain: (_x, y) => 0.1 * Math.sin(y * 9) },
      { cling: 0.7 },
    )
  }
  const rubber = stuffs.rubber(sole)
  // The underside rises to -1.2 between x -3.4 and 1.4, which leaves a gap under the arch between
  // heel and forefoot.
  relief.lay(
    shape(
      `-13.2,-2.6 0,-2.2 15.4,-2.8! 15.8,-1 12,-0.1! 3,-0.2! 1.4,-1.2 -3.4,-1.2! -4,0! -12.8,0!`,
    ),
    rubber,
    { thick: 0.6, edge: 0.8, lift: 0.3 },
  )
  // Works as a switch: any value over 3 lays this block, whose size is fixed, and the default of 3
  // leaves it out.
  if (heelHigh > 3)
    relief.lay(
      shape('-12.8,-3! -4.4,-2.6! -5.4,0! -12,0!'),
      { ...leather, colour: times(colour, 0.7) },
      { thick: 0.6, edge: 0.9, lift: 0.3 },
    )
  // Laced boots get a tread of 13 dark marks, from x -12 to 12, each 1.2 wide with 0.8 between.
  if (lace)
    for (let x = -12; x < 14; x += 2)
      relief.lay(box(x, -0.9, 1.2, 0.9, 0.1), { colour: times(sole, 0.4) }, { cling: 0.6 })
  stitches(relief, line('-12.8,-2.2 0,-1.8 15.2,-2.4'), mix(sole, white, 0.5), 0.4, 0.06)
}

function dressShoe(relief: Relief, leather: Material, { wing }: { wing: boolean }) {
  const colour = leather.colour
  relief.lay(shape('-12,-9.4 -6,-7.4 -1,-10 -2,-6 -11,-6'), stuffs.smooth(lining), {
    thick: 0.2,
    edge: 0.4,
  })
  // Goes under the upper and the lace piece, so only its top end stays in sight.
  part(relief, '-2.6,-12! 0.4,-11.6 4.6,-8! 0,-6.6!', leather, 0.4)
  upper(
    relief,
    shape(
      '-13,-10.6! -11.6,-11 -7.4,-7.4 -2.4,-10.4! 2.6,-8.6 7.4,-6 13,-4.8 16.4,-2.2 16.2,-1.2! 0,-1.2 -13,-1.2! -13.6,-6',
    ),
    leather,
    { puff: 2.8, bend: 5 },
  )
  part(relief, '-2.4,-10.3! 2.4,-8.7! 5.4,-6.6! 1,-5 -5.6,-5.6!', leather)
  laces(relief, [2.6, -7.4], [-1.6, -9.4], 4, times(colour, 0.5), 1.9)
  // With wing, a darker toe piece is laid that repeats the upper's points at the tip; without it,
  // a single seam marks the toe.
  if (wing) {
    part(relief, '8,-6! 13,-4.8 16.4,-2.2 16.2,-1.2! 1,-1.2! 6,-3.4', {
      ...leather,
      colour: times(colour, 0.86),
    })
    // Steps back and down along the rear edge of the toe piece, from 7.6,-5.4 to about 0.9,-1.6.
    // If that edge moves, start and step have to follow.
    for (let i = 0; i < 17; i++)
      relief.lay(
        oval(7.6 - i * 0.42, -5.4 + i * 0.24, 0.13),
        { colour: times(colour, 0.2) },
        { cling: 1 },
      )
  } else seam(relief, '7.4,-1.6 6.6,-3.6 7.6,-5.8', times(colour, 0.6))
  seam(relief, '-5.8,-1.6 -6.4,-4 -5.6,-5.8', times(colour, 0.6))
  relief.lay(
    shape(
      '-13.8,-1.7! 0,-1.6 17,-1.9! 17.2,-0.9 13,-0.1! 2,-0.3! 1,-0.9 -4.4,-0.9! -4.8,0! -13.4,0!',
    ),
    stuffs.smooth(hex('#3a2518')),
    { thick: 0.35, edge: 0.5, lift: 0.3 },
  )
  stitches(relief, line('-13.4,-1.5 0,-1.4 16.8,-1.7'), hex('#c9a878'), 0.34, 0.05)
}

/**
 * The keys are the style names, and each entry can be called with just a relief and a colour.
 * Entries keep no state, so one style can be drawn on several reliefs.
 */
export const shoes = {
  runner: (relief: Relief, colour: Colour) =>
    trainer(relief, colour, {
      cloth: stuffs.mesh(colour),
      high: 0,
      panel: fabrics.cotton(mix(colour, dark, 0.22)),
    }),
  // Differs from the runner by its height of 2.4 and its materials; foam falls back to white.
  chunky: (relief: Relief, colour: Colour) =>
    trainer(relief, colour, {
      cloth: stuffs.leather(colour),
      high: 2.4,
      panel: stuffs.suede(mix(colour, hex('#b5a898'), 0.5)),
    }),
  airy: (relief: Relief, colour: Colour) =>
    trainer(relief, colour, {
      cloth: stuffs.mesh(mix(colour, white, 0.3)),
      high: 0.6,
      panel: stuffs.mesh(colour),
      foam: mix(colour, white, 0.75),
    }),
  stiletto: (relief: Relief, colour: Colour) =>
    heel(relief, colour, stuffs.patent(colour), hex('#a3211f')),
  satinHeel(relief: Relief, colour: Colour) {
    heel(relief, colour, { ...fabrics.satin(colour), shine: 0.6 }, lining)
    // Nine stones stand 40 degrees apart on an ellipse around 9,-4.6. Dividing by 9 and not by 8
    // keeps the last from landing on the first. The big one in the middle follows.
    for (let i = 0; i < 9; i++) {
      const turn = (i / 9) * Math.PI * 2
      relief.lay(
        oval(9 + Math.cos(turn) * 1.2, -4.6 + Math.sin(turn) * 0.9, 0.36),
        { colour: white, shine: 0.9, rough: 0.05 },
        { puff: 0.4, cling: 0.4, lift: 0.1 },
      )
    }
    relief.lay(
      oval(9, -4.6, 0.8, 0.6),
      { colour: hex('#eef4fa'), shine: 1, rough: 0.02 },
      { puff: 0.5, cling: 0.4, lift: 0.1 },
    )
  },
  sandal(relief: Relief, colour: Colour) {
    const leather = stuffs.leather(colour)
    relief.lay(shape('-12.6,-7.6! -5.4,-6.6! -5.6,0! -12,0!'), stuffs.wood(hex('#a9794a')), {
      thick: 0.8,
      edge: 1.4,
    })
    relief.lay(
      shape('-13,-8.4 -7,-8 0,-4.6 7,-2 15,-2.2! 15.6,-0.8 8,0 3,-0.2 -3,-4.2 -12.6,-7!'),
      stuffs.leather(lining),
      { thick: 0.5, edge: 0.7 },
    )
    // The puff follows the width, so a strap of 1.3 bulges by 0.286 and a narrow one stays
    // flatter.
    const strap = (text: string, half: number) =>
      relief.lay(band(line(text), half), leather, {
        puff: half * 0.22,
        thick: 0.3,
        edge: 0.35,
        lift: 0.4,
      })
    strap('5,-1.6 7,-6 10.6,-5.8 13,-1.6', 1.3)
    strap('0.8,-4 3.4,-8 7.4,-7.4 9.4,-2', 1.2)
    strap('-12.4,-8 -13.4,-13 -10,-15.6', 0.8)
    strap('-13.2,-14 -8,-17.6 -2.6,-14 -4.6,-7', 0.7)
    // The leather box is set in by 0.5 on all four sides, which leaves a gold frame of that width.
    relief.lay(box(-4.3, -13.4, 2, 2.2, 0.4), stuffs.gold, { thick: 0.3, edge: 0.3, lift: 0.6 })
    relief.lay(box(-3.8, -12.9, 1, 1.2, 0.2), leather, { cling: 0.4 })
  },
  gladiator(relief: Relief, colour: Colour) {
    const leather = stuffs.leather(colour)
    // Stitches run along the same line as the band and need to follow it, or the leather would
    // cover them.
    const strap = (text: string, half: number, lift = 0.4) => {
      relief.lay(band(line(text), half), leather, {
        puff: half * 0.25,
        thick: 0.25,
        edge: 0.35,
        lift,
      })
      stitches(relief, line(text), mix(colour, white, 0.4), 0.34, 0.045)
    }
    relief.lay(
      shape('-13,-2.4 0,-1.8 14.6,-2.4! 15.4,-0.8 12,0 -12.6,0!'),
      stuffs.leather(hex('#a87a4e')),
      { thick: 0.5, edge: 0.7 },
    )
    relief.lay(shape('-12.8,-2! -13.2,-8 -12,-12.4! -8.6,-11.6! -7.4,-6 -5,-2!'), leather, {
      puff: 1.6,
      thick: 0.3,
      edge: 0.5,
    })
    strap('6,-1.8 8,-5.4 11.4,-5.4 13.4,-1.8', 1.25)
    strap('1.4,-1.8 3.8,-7.4 7.6,-7.2 10,-2', 1.25)
    strap('-4.4,-1.8 -1.4,-9.6 2.4,-9.4 5.6,-2', 1.25)
    // The two ankle straps take a lift of 0.8 and 0.9 because they pass over the heel piece and
    // the strap ends laid before; the buckle on top has 1.
    strap('-12.4,-11.4 -6,-14 0.4,-11.6 1.6,-9.4', 0.95, 0.8)
    strap('-12.6,-9.4 -12.4,-16 -7,-17.6 -1.2,-15.4 0.4,-11.4', 0.8, 0.9)
    relief.lay(box(-4.4, -17.9, 2.4, 2.3, 0.4), stuffs.brass, { thick: 0.35, edge: 0.3, lift: 1 })
    relief.lay(box(-3.8, -17.3, 1.2, 1.1, 0.2), leather, { cling: 0.4 })
  },
  // With neither fur nor lace it takes the side strip, and its heelHigh of 5 adds the heel block.
  ankleBoot: (relief: Relief, colour: Colour) =>
    boot(relief, stuffs.smooth(colour), { tall: 25, sole: hex('#2b2422'), heelHigh: 5 }),
  snowBoot: (relief: Relief, colour: Colour) =>
    boot(relief, stuffs.suede(colour), { tall: 21, sole: hex('#c9ab82'), fur: hex('#eadfce') }),
  hikingBoot: (relief: Relief, colour: Colour) =>
    boot(relief, stuffs.suede(colour), { tall: 18, sole: dark, lace: hex('#c9612c') }),
  workBoot: (relief: Relief, colour: Colour) =>
    boot(relief, stuffs.suede(colour), { tall: 18.5, sole: hex('#c79a5e'), lace: hex('#8a5a34') }),
  loafer(relief: Relief, colour: Colour) {
    const leather = stuffs.suede(colour)
    relief.lay(shape('-11.4,-7.6 -4,-5.4 4,-6.4 5,-3.4 -10,-3.4'), stuffs.smooth(lining), {
      thick: 0.2,
      edge: 0.4,
    })
    upper(
      relief,
      shape(
        '-12.6,-8.8! -11,-8.8 -5,-5.2 2.4,-5.8! 5,-7.4 9.6,-6.8 14,-4.2 14.8,-1! 0,-0.8 -12.6,-0.8! -13.2,-5',
      ),
      leather,
      { puff: 2.8 },
    )
    part(relief, '3.4,-7 5,-7.4 9.6,-6.8 12.6,-5.2 8.4,-4.2 3.6,-4.4!', leather, 0.4)
    stitches(relief, line('3.6,-4.2 8.4,-4 12.8,-5'), mix(colour, white, 0.5), 0.55, 0.1)
    // The strap across the front is laid after the stitched piece, as it crosses its rear edge.
    relief.lay(band(line('2.2,-6.6 3.4,-4.6 4.6,-2.2'), 0.8), leather, {
      thick: 0.35,
      edge: 0.5,
      cling: 0.4,
    })
    for (let x = -11; x < 13; x += 1.7)
      relief.lay(oval(x, -0.5, 0.6, 0.5), stuffs.rubber(times(colour, 0.4)), {
        puff: 0.4,
        cling: 0.2,
      })
  },
  balletFlat(relief: Relief, colour: Colour) {
    const leather = stuffs.smooth(colour)
    relief.lay(shape('-11.6,-6.4 -4,-3.8 6,-3.6 7,-1.6 -10,-1.8'), stuffs.smooth(lining), {
      thick: 0.2,
      edge: 0.4,
    })
    upper(
      relief,
      shape(
        '-12.6,-7.6! -11.2,-7.4 -5,-3.6 4,-3.2! 7.4,-5 11,-4.4 14,-2.4 14.4,-0.7! 0,-0.5 -12.6,-0.6! -13,-4',
      ),
      leather,
      { puff: 2 },
    )
    // Retraces the upper's opening a touch higher, so that the darker binding covers the cut edge.
    relief.lay(
      band(line('-12.4,-7.4 -11.2,-7.2 -5,-3.5 4,-3.1 7.2,-4.9'), 0.28),
      { ...leather, colour: times(colour, 0.7) },
      { thick: 0.3, edge: 0.3, cling: 0.5 },
    )
    const ribbon = fabrics.satin(times(colour, 0.8))
    // Both loops begin at 7.4,-5, and the knot laid afterwards at that point, with more lift,
    // hides where they meet.
    for (const text of ['7.4,-5! 5,-7.6 4,-6 5.4,-4.6!', '7.4,-5! 9.8,-7.6 11,-6.2 9.4,-4.8!'])
      relief.lay(shape(text), ribbon, { puff: 0.6, lift: 0.4 })
    relief.lay(oval(7.4, -5, 0.6), ribbon, { puff: 0.5, lift: 0.6 })
    relief.lay(shape('-13,-0.9 0,-0.7 14.6,-1! 14,0 -12.6,0!'), stuffs.rubber(hex('#4a3427')), {
      thick: 0.2,
      edge: 0.3,
    })
  },
  oxford: (relief: Relief, colour: Colour) =>
    dressShoe(relief, stuffs.smooth(colour), { wing: true }),
  derby: (relief: Relief, colour: Colour) =>
    dressShoe(relief, stuffs.leather(colour), { wing: false }),
  flipFlop(relief: Relief, colour: Colour) {
    relief.lay(shape('-13.4,-3 0,-2.4 13.6,-3.2! 14.4,-1 0,0 -13.4,-0.1!'), stuffs.rubber(colour), {
      thick: 0.6,
      edge: 0.8,
    })
    relief.lay(band(line('-13.2,-1.4 0,-1 14,-1.8'), 0.25), stuffs.rubber(contrast(colour)), {
      cling: 0.8,
    })
    // The strap swells from 0.45 to 1.15 a little before its middle and is back at 0.45 from t
    // 0.91 on. The Math.min holds it there; without it the sine would turn negative and thin the
    // end to about 0.23.
    for (const text of ['-4,-2 0,-6.4 7.4,-6.2 9.6,-3', '-6.4,-2 -2,-8 5,-7.8 9.4,-3'])
      relief.lay(
        band(line(text), (t) => 0.45 + 0.7 * Math.sin(Math.PI * Math.min(1, t * 1.1))),
        stuffs.rubber(mix(colour, dark, 0.4)),
        { puff: 0.5, lift: 0.5 },
      )
  },
}
