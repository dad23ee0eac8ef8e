/*
 * Draws the pictures that are shared, each on a new sheet of `sheetWidth`: a product picture with
 * its QR code, one with ordering details below, and a card around a ready code. Pictures are read
 * first, since their proportions can decide the height. Drawing goes from back to front, so
 * grounds come before what lies on them, and `finish` gets the final height last.
 */
import { accent } from '@contract/rules/accent'
import { ink, newSheet, readPicture, sheetWidth } from './sheet'

const codeOnPicture = 76

/** The picture with the product's QR code in its lower left corner. */
export async function stampedPicture(address: string, link: string) {
  const picture = await readPicture(address)
  if (!picture) return undefined
  const sheet = newSheet()
  // Scales the height with the width, so a picture twice as high as wide gets twice `sheetWidth`.
  const height = (sheetWidth * picture.naturalHeight) / picture.naturalWidth
  sheet.picture(picture, { x: 0, y: 0, width: sheetWidth, height })
  const corner = { x: 10, y: height - codeOnPicture - 10 }
  const ground = { ...corner, width: codeOnPicture, height: codeOnPicture }
  sheet.ground(ground, '#fff', 6)
  sheet.code(link, corner, codeOnPicture, 2)
  return sheet.finish(height)
}

interface SpecCard {
  picture: string
  link: string
  /** Label and text of each line below the picture. */
  lines: [label: string, text: string][]
}

/** One picture with its QR code, and below it what a customer needs to order. */
export async function specCard({ picture: address, link, lines }: SpecCard) {
  const picture = await readPicture(address)
  const sheet = newSheet()
  // Without a picture the card is still made, with room of 0.6 times the width, whereas
  // `stampedPicture` gives up.
  const ratio = picture ? picture.naturalHeight / picture.naturalWidth : 0.6
  const height = sheetWidth * ratio
  sheet.picture(picture, { x: 0, y: 0, width: sheetWidth, height })
  const label = { size: 11, colour: ink.first }
  // 16 higher than the code, for the words below it. With a height of 500 the ground begins at 500
  // - 92 - 10 = 398 and the words at 398 + 76 - 3 = 471.
  const ground = { x: 10, width: codeOnPicture, height: codeOnPicture + 16 }
  const y = height - ground.height - 10
  sheet.ground({ ...ground, y }, '#fff', 6)
  sheet.code(link, { x: 10, y }, codeOnPicture, 2)
  sheet.text(['扫码下单'], 10 + codeOnPicture / 2, y + codeOnPicture - 3, label, 'center')

  const letters = { size: 15 }
  const names = { ...letters, colour: ink.third }
  // Texts begin in one column, right after the widest label but at most 96 further than the
  // labels: a widest label of 40 gives 56, one of 120 gives 112. Without lines this is -Infinity,
  // which the loop then never uses.
  const start = 16 + Math.min(96, Math.max(...lines.map(([one]) => sheet.widthOf(one, names))))
  let top = height + 12
  for (const [name, text] of lines) {
    sheet.text(sheet.linesOf(name, 96, names, 1), 16, top, names)
    const written = sheet.linesOf(text, sheetWidth - start - 16, letters)
    // The next row begins 4 below what the text returns; the label's own result doesn't count. An
    // empty text is drawn as one blank line.
    top = sheet.text(written.length ? written : [''], start, top, letters) + 4
  }
  return sheet.finish(top + 10)
}

interface CodeCard {
  name: string
  head: string
  /** The address of the picture with the code. */
  code: string
}

export async function codeCard({ name, head, code }: CodeCard) {
  const sheet = newSheet()
  const height = (sheetWidth * 867) / 635
  const [face, picture] = await Promise.all([readPicture(head, 57), readPicture(code, 200)])
  const letters = { size: 17, weight: 600, colour: '#fff' }
  const words = { size: 12, colour: '#fff' }
  sheet.ground({ x: 0, y: 0, width: sheetWidth, height }, accent)
  // Leaves 24 at both sides and at the bottom: 136 is the 112 above plus 24.
  sheet.ground({ x: 24, y: 112, width: sheetWidth - 48, height: height - 136 }, '#fff', 16)
  sheet.picture(face, { x: 36, y: 36, width: 57, height: 57 }, 28.5)
  sheet.text(sheet.linesOf(name, 250, letters, 1), 104, 40, letters)
  sheet.text(['我的微信相册，24小时不打烊'], 104, 66, words)
  sheet.picture(picture, { x: 87, y: 200, width: 200, height: 200 })
  return sheet.finish(height)
}
