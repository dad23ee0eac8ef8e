import { access } from 'node:fs/promises'
import { join } from 'node:path'
import { writeWhole } from '../media/store'
import { settings } from '../settings'
import { productsOf } from './products'
import { demoPeople, type DemoPerson } from './people'
import { drawBanner, drawCode, drawProduct, drawLicence, drawPerson, drawSign } from './pictures'

const addressOf = (file: string) => `/media/demo/${file}.jpg`
export const headOf = ({ initials }: DemoPerson) => addressOf(`${initials}-head`)
export const wechatCodeOf = ({ initials }: DemoPerson) => addressOf(`${initials}-wechat`)
export const licence = addressOf('licence')
export const bannersOf = ({ initials, products }: DemoPerson) =>
  products ? [1, 2, 3].map((n) => addressOf(`${initials}-banner${n}`)) : []
export const picturesOf = ({ code, pictures }: { code: string; pictures: unknown[] }) =>
  pictures.map((_, i) => addressOf(`${code}-${i + 1}`))

function drawingsOf(person: DemoPerson, seed: number): [string, () => Promise<Buffer>][] {
  const { head, wechat } = person
  const products = productsOf(person)
  const drawHead = () =>
    typeof head === 'string' ? drawPerson(head, seed) : drawSign(...head, seed)
  const shown = (n: number) =>
    [0, 1, 2, 3, 4].flatMap((i) => products[(n * 5 + i * 7) % products.length]?.pictures[0] ?? [])
  return [
    [headOf(person), drawHead],
    [wechatCodeOf(person), () => drawCode(`微信号：${wechat}`)],
    ...bannersOf(person).map(
      (address, n) => [address, () => drawBanner(shown(n), seed + n)] as [string, typeof drawHead],
    ),
    ...products.flatMap((one) =>
      picturesOf(one).map(
        (address, i) => [address, () => drawProduct(one.pictures[i]!)] as [string, typeof drawHead],
      ),
    ),
  ]
}

const drawings = new Map([[licence, drawLicence], ...demoPeople.flatMap(drawingsOf)])
const running = new Map<string, Promise<void>>()

/** Draws a picture of the demo when it is first asked for: a first start needn't wait for 700. */
export async function ensureDemoPicture(file: string) {
  const draw = drawings.get(`/media/demo/${file}`)
  if (!draw) return
  const path = join(settings.mediaFolder, 'demo', file)
  const make = () => access(path).catch(async () => writeWhole(path, await draw()))
  const making = running.get(file) ?? make().finally(() => running.delete(file))
  running.set(file, making)
  await making
}
