import { existsSync, readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'

function projectRoot() {
  let folder = dirname(fileURLToPath(import.meta.url))
  while (!existsSync(join(folder, 'package.json'))) folder = dirname(folder)
  return folder
}

const env = process.env
const flags = new Set(process.argv.slice(2))
export const root = projectRoot()
export const version: string = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).version
const production = env.NODE_ENV === 'production'
/** Played services are off where real people come, unless they are asked for. */
const plays = (asked: string | undefined) => (asked ? asked !== '0' : !production)
const dataFolder = resolve(root, env.VELVORA_DATA ?? 'data')

export const settings = {
  port: Number(env.PORT ?? 9944),
  /** Where the development server stands before this one. */
  shownPort: Number(env.VELVORA_SHOWN_PORT ?? 0),
  /** This machine only, unless phones in the same network are invited. */
  host: env.HOST ?? (flags.has('--phone') ? '0.0.0.0' : '127.0.0.1'),
  dataFolder,
  mediaFolder: resolve(root, env.VELVORA_MEDIA ?? join(dataFolder, 'media')),
  databaseUrl: env.DATABASE_URL ?? '',
  /** The address under which people reach this server, for links that leave it. */
  publicUrl: (env.PUBLIC_URL ?? '').replace(/\/$/, ''),
  /** A proxy in front tells who asks; without one that header is anybody's word. */
  behindProxy: env.BEHIND_PROXY === '1',
  /** Four letters before the time in a request's signature; the app gets the same from this server. */
  signPrefix: env.SIGN_PREFIX ?? 'vlvr',
  demo: !flags.has('--empty') && plays(env.VELVORA_DEMO),
  production,
  testMode: env.VELVORA_TEST === '1',
  /** How users reach who runs this server; the QR code is a picture's address. */
  support: {
    phone: env.SUPPORT_PHONE ?? '',
    wxAccount: env.SUPPORT_WECHAT ?? '',
    qrcode: env.SUPPORT_QRCODE ?? '',
  },
  /** Map tiles of the OpenStreetMap kind: "https://tiles.example.com/{z}/{x}/{y}.png". */
  mapTiles: env.MAP_TILES ?? '',
  /** When a parcel that nobody confirms counts as received. */
  daysToReceive: { afterSigning: 10, afterShipping: Number(env.DAYS_TO_RECEIVE ?? 15) },
  standIns: {
    wechat: plays(env.STAND_IN_WECHAT),
    payment: plays(env.STAND_IN_PAYMENT),
    couriers: plays(env.STAND_IN_COURIERS),
  },
}
