/*
 * Draws the map's markers as SVG and packs them into data URIs, so no image files are needed.
 * Store pictures are drawn on demand and kept in a Map that the whole module shares; the markers
 * for the phone and for a found place are drawn once, on loading. The size in a marker repeats
 * that of its drawing, so change both together.
 */
import { accent } from '@contract/rules/accent'
import { rankColours, type RankLetter } from '@contract/rules/goodsMap'

/**
 * The encoding is needed: a bare # from a colour would end the data and begin a fragment.
 */
const drawn = (width: number, height: number, parts: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${parts}</svg>`,
  )}`
const pin = (colour: string) =>
  `<path fill="${colour}" stroke="#fff" stroke-width="1.5" d="M15 29C9 21 5 17 5 11a10 10 0 0 1 20 0c0 6-4 10-10 18z"/><circle cx="15" cy="11" r="3.5" fill="#fff"/>`

/** A dealer's store by its rank; the chosen one stands out as a dark sign. */
function storeIcon(rank: RankLetter | '', isChosen: boolean) {
  // Without a rank the sign is grey and its letter empty.
  const colour = rank ? rankColours[rank] : '#667080'
  const letter = (y: number, size: number, fill: string) =>
    `<text x="35" y="${y}" font-family="system-ui,sans-serif" font-size="${size}" font-weight="700" text-anchor="middle" fill="${fill}">${rank}</text>`
  // Both signs are centred on x = 35, half the width of 70, so choosing a store doesn't move its
  // sign sideways.
  const parts = isChosen
    ? `<path d="M28 30h14l-7 9z" fill="${colour}"/><rect x="10" y="2" width="50" height="29" rx="14.5" fill="#1d2129" stroke="${colour}" stroke-width="3.5"/>${letter(23, 18, '#fff')}`
    : `<path d="M30 26h10l-5 9z" fill="${colour}"/><circle cx="35" cy="17" r="11.5" fill="#fff" stroke="${colour}" stroke-width="3.5"/>${letter(22, 14, '#1d2129')}`
  return drawn(70, 40, parts)
}

/** Thousands share a dozen pictures. */
const drawnIcons = new Map<string, string>()
export function storeMarker(rank: RankLetter | '', isChosen: boolean) {
  // A store without a rank that isn't chosen has the key 'false'.
  const key = `${rank}${isChosen}`
  const iconPath = drawnIcons.get(key) ?? storeIcon(rank, isChosen)
  drawnIcons.set(key, iconPath)
  return { iconPath, width: 70, height: 40 }
}
export const ownMarker = {
  iconPath: drawn(
    40,
    35,
    '<circle cx="20" cy="22" r="12" fill="#2f6fe0" opacity=".2"/><circle cx="20" cy="22" r="6.5" fill="#2f6fe0" stroke="#fff" stroke-width="2.5"/>',
  ),
  width: 40,
  height: 35,
}
export const placeMarker = { iconPath: drawn(30, 30, pin(accent)), width: 30, height: 30 }
