import { codesIn, noPrices, postPrices } from '@contract/rules/postPrices'

/** The prices that the members of a group see, as its editor asks for them: the tag price, and one more. */
export interface GroupPrices {
  tag: boolean
  /** The code of the other one; 0 "暂不显示"; undefined: not said yet. */
  other?: number
}

/** The choices beside the tag price. */
export const otherPrices: { code: number; name: string }[] = [
  ...postPrices.filter(({ code }) => code > 1),
  { code: 0, name: '暂不显示' },
]

export const pricesIn = (permissions: string): GroupPrices => {
  const codes = codesIn(permissions)
  const other = codes.filter((code) => code > 1).at(-1)
  return { tag: codes.includes(1), other: other ?? (permissions === noPrices ? 0 : undefined) }
}

/** "" where nothing was said. */
export const permissionsFor = ({ tag, other }: GroupPrices) => {
  const codes = [tag ? 1 : 0, other ?? 0].filter(Boolean).join()
  return codes || (other === 0 ? noPrices : '')
}
