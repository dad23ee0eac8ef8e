import type { RelationKind } from '@contract/rules/relation'
import { follow, relation } from '../../db/schema'

/** The names of the default groups, for everybody who was put into no other. */
export const defaultGroupNames: Record<RelationKind, string> = {
  fans: '新粉丝',
  follows: '默认分组',
}

/** The owner of a list, the people in it, and the group in which they stand. */
export const columnsOf = {
  fans: { owner: follow.followedId, other: follow.followerId, group: relation.fanGroupId },
  follows: { owner: follow.followerId, other: follow.followedId, group: relation.followGroupId },
} as const satisfies Record<RelationKind, unknown>

/** Writes down in which group somebody stands; "" is the default one. */
export const inGroup = (kind: RelationKind, groupId: string) =>
  kind === 'fans' ? { fanGroupId: groupId } : { followGroupId: groupId }
