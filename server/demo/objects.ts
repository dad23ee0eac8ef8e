/**
 * Says which objects the demo can sell, whether each hangs or stands, and which sizes it comes in.
 * Each entry of objects names a size list here by its key, so a new kind of size starts with a
 * list in this table. The object keys also select the drawings in pictures.ts, so they have to
 * match names in the icon set.
 */
const sizes = {
  clothes: ['S', 'M', 'L', 'XL'],
  childrensClothes: ['100', '110', '120', '130', '140'],
  womensShoes: ['35', '36', '37', '38', '39'],
  mensShoes: ['39', '40', '41', '42', '43', '44'],
  rings: ['12号', '13号', '14号', '15号'],
  one: ['均码'],
}

/** What the demo sells: hung on the wall or stood on the floor, and its sizes. */
export const objects = {
  't-shirt': ['hung', 'clothes'],
  'womans-clothes': ['hung', 'clothes'],
  dress: ['hung', 'clothes'],
  coat: ['hung', 'clothes'],
  jeans: ['hung', 'clothes'],
  shorts: ['hung', 'clothes'],
  kimono: ['hung', 'clothes'],
  'running-shirt': ['hung', 'clothes'],
  'lab-coat': ['hung', 'clothes'],
  'one-piece-swimsuit': ['hung', 'clothes'],
  necktie: ['hung', 'one'],
  scarf: ['hung', 'one'],
  gloves: ['hung', 'one'],
  socks: ['hung', 'one'],
  ribbon: ['hung', 'one'],
  'prayer-beads': ['hung', 'one'],
  glasses: ['hung', 'one'],
  sunglasses: ['hung', 'one'],
  watch: ['hung', 'one'],
  'billed-cap': ['hung', 'one'],
  umbrella: ['hung', 'one'],
  headphone: ['hung', 'one'],
  'folding-hand-fan': ['hung', 'one'],
  'running-shoe': ['hung', 'mensShoes'],
  'thong-sandal': ['hung', 'mensShoes'],
  'ballet-shoes': ['hung', 'womensShoes'],
  'mans-shoe': ['stood', 'mensShoes'],
  'hiking-boot': ['stood', 'mensShoes'],
  'high-heeled-shoe': ['stood', 'womensShoes'],
  'womans-sandal': ['stood', 'womensShoes'],
  'womans-boot': ['stood', 'womensShoes'],
  'flat-shoe': ['stood', 'womensShoes'],
  ring: ['stood', 'rings'],
  handbag: ['stood', 'one'],
  purse: ['stood', 'one'],
  'clutch-bag': ['stood', 'one'],
  backpack: ['stood', 'one'],
  briefcase: ['stood', 'one'],
  luggage: ['stood', 'one'],
  'womans-hat': ['stood', 'one'],
  'top-hat': ['stood', 'one'],
  lipstick: ['stood', 'one'],
  'lotion-bottle': ['stood', 'one'],
  'teddy-bear': ['stood', 'one'],
  teapot: ['stood', 'one'],
} as const satisfies Record<string, readonly ['hung' | 'stood', keyof typeof sizes]>

export type ProductObject = keyof typeof objects

/**
 * Takes any string, since faces are placed by the same code as products: a name outside the table
 * gives undefined and so counts as not standing.
 */
export const stands = (name: string) => objects[name as ProductObject]?.[0] === 'stood'

/**
 * Only clothes change for children: a dress gives 100 to 140 instead of S to XL, while
 * ballet-shoes stay at 35 to 39. The returned array is the table's own, so callers must not alter
 * it.
 */
export function sizesOf(name: ProductObject, forChildren = false) {
  const kind = objects[name][1]
  return sizes[kind === 'clothes' && forChildren ? 'childrensClothes' : kind]
}
