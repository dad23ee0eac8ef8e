import type { RelationKind } from '@contract/rules/relation'
import { follow, relation } from '../../db/schema'

/** Whoever was put into no group stands in the default one, under this name. */
export const defaultGroupNames: Record<RelationKind, string> = {
  fans: '新粉丝',
  follows: '默认分组',
}

/** Whose list it is, who stands in it, and in which of its groups. */
export const columnsOf = {
  fans: { owner: follow.followedId, other: follow.followerId, group: relation.fanGroupId },
  follows: { owner: follow.followerId, other: follow.followedId, group: relation.followGroupId },
} as const satisfies Record<RelationKind, unknown>

/** Writes down in which group somebody stands; "" is the default one. */
export const inGroup = (kind: RelationKind, groupId: string) =>
  kind === 'fans' ? { fanGroupId: groupId } : { followGroupId: groupId }
