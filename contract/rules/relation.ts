import { keysOf } from './steps'

/** The people whom somebody follows, and those who follow them, with the codes of the wire and the tables. */
export const relationKinds = { follows: '1', fans: '2' } as const
export type RelationKind = keyof typeof relationKinds
type RelationCode = (typeof relationKinds)[RelationKind]

/** The wire's codes for two people who keep their albums from each other. */
const albumPermissions = {
  '0': { muted: false, shutOut: false },
  '1': { muted: true, shutOut: false },
  '2': { muted: false, shutOut: true },
  '3': { muted: true, shutOut: true },
} as const
export type AlbumPermissionCode = keyof typeof albumPermissions
/** `muted`: the user doesn't want to see their posts; `shutOut`: they may not see the user's. */
export interface AlbumPermissions {
  muted: boolean
  shutOut: boolean
}

export const albumPermissionsOf = (code: AlbumPermissionCode): AlbumPermissions =>
  albumPermissions[code]
export const albumPermissionCode = ({ muted, shutOut }: AlbumPermissions) =>
  keysOf(albumPermissions).find(
    (code) => albumPermissions[code].muted === muted && albumPermissions[code].shutOut === shutOut,
  )!

export const relationOf = (code: RelationCode): RelationKind =>
  code === relationKinds.fans ? 'fans' : 'follows'
