import { existsSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { flagSetting, numberSetting, textSetting } from './environment'

function projectRoot() {
  let folder = dirname(fileURLToPath(import.meta.url))
  while (!existsSync(join(folder, 'package.json'))) folder = dirname(folder)
  return folder
}

const flags = new Set(process.argv.slice(2))
export const root = projectRoot()
export const version: string = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).version
const production = textSetting('NODE_ENV') === 'production'
const port = [0, 65_535] as [number, number]
const dataFolder = resolve(root, textSetting('VELVORA_DATA', 'data'))

export const settings = {
  port: numberSetting('PORT', 9944, port),
  /** Where the development server stands before this one. */
  shownPort: numberSetting('VELVORA_SHOWN_PORT', 0, port),
  /** This machine only, unless phones in the same network are invited. */
  host: textSetting('HOST', flags.has('--phone') ? '0.0.0.0' : '127.0.0.1'),
  dataFolder,
  mediaFolder: resolve(root, textSetting('VELVORA_MEDIA', join(dataFolder, 'media'))),
  databaseUrl: textSetting('DATABASE_URL'),
  /** The address under which people reach this server, for links that leave it. */
  publicUrl: textSetting('PUBLIC_URL').replace(/\/$/, ''),
  /** A proxy in front tells who asks; without one that header is anybody's word. */
  behindProxy: flagSetting('BEHIND_PROXY'),
  /** Four letters before the time in a request's signature; the app gets the same from this server. */
  signPrefix: textSetting('SIGN_PREFIX', 'vlvr'),
  demo: !flags.has('--empty') && flagSetting('VELVORA_DEMO', !production),
  production,
  testMode: flagSetting('VELVORA_TEST'),
  /** How users reach who runs this server; the QR code is a picture's address. */
  support: {
    phone: textSetting('SUPPORT_PHONE'),
    wxAccount: textSetting('SUPPORT_WECHAT'),
    qrcode: textSetting('SUPPORT_QRCODE'),
  },
  /** Map tiles of the OpenStreetMap kind: "https://tiles.example.com/{z}/{x}/{y}.png". */
  mapTiles: textSetting('MAP_TILES'),
  /** When a parcel that nobody confirms counts as received. */
  daysToReceive: {
    afterSigning: 10,
    afterShipping: numberSetting('DAYS_TO_RECEIVE', 15, [1, 365]),
  },
  /** Played services are off where real people come, unless they are asked for. */
  standIns: {
    wechat: flagSetting('STAND_IN_WECHAT', !production),
    payment: flagSetting('STAND_IN_PAYMENT', !production),
    couriers: flagSetting('STAND_IN_COURIERS', !production),
  },
}
