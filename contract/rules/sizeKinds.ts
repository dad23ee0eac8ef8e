/** A size of one piece, or a pack that stands for several; with the codes of wire and tables. */
export const sizeKinds = { single: '1', pack: '2' } as const
export type SizeKind = keyof typeof sizeKinds
export type SizeKindCode = (typeof sizeKinds)[SizeKind]

export const isPack = ({ sizeType }: { sizeType?: string | number }) =>
  String(sizeType) === sizeKinds.pack
