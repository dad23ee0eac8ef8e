import type { SpaceCode } from '@contract/rules/space'

/** Who may enter a space. */
export const spaceKinds: Record<SpaceCode, string> = {
  0: '公开',
  1: '私密',
  2: '回答问题可见',
}

export const countText = (count: number) => (count > 999 ? '999+' : String(count || 0))
