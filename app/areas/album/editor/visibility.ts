import type { FriendGroup } from '@contract/families/friendsApi'
import type { ChosenFan, GroupHistory, VisibilityGroup } from '@contract/families/productAlbumApi'
import { audiences, type Audience } from '@contract/rules/shelf'
import { word } from '@/shell/rows'

/** Who may see a post. */
export interface Visibility {
  kind: Audience
  groups: Pick<VisibilityGroup, 'groupId' | 'groupName'>[]
  /** Fans outside of these groups. */
  people: Pick<ChosenFan, 'userId' | 'name'>[]
}

export const everybody: Visibility = { kind: 'everybody', groups: [], people: [] }

export const readVisibility = (given: Omit<Visibility, 'kind'> & { kind: string }): Visibility => ({
  kind: word(audiences)(given.kind) ?? 'everybody',
  groups: given.groups,
  people: given.people,
})

export const lastVisibility = ({ jurisdiction, list, peopleList }: GroupHistory) =>
  readVisibility({ kind: jurisdiction, groups: list, people: peopleList })

export const chosenNames = ({ groups, people }: Visibility) =>
  [...groups.map(({ groupName }) => groupName), ...people.map(({ name }) => name)].join()

const texts: Record<Audience, string> = {
  everybody: '公开：所有朋友与粉丝可见',
  nobody: '私密：仅自己可见',
  some: '指定好友可见',
  others: '指定好友不可见',
}
export const visibilityText = (visibility: Visibility) =>
  [texts[visibility.kind], chosenNames(visibility)].filter(Boolean).join('：')

export const sentVisibility = ({ kind, groups, people }: Visibility) => ({
  jurisdiction: audiences[kind],
  groupList: groups.map(({ groupId }) => ({ groupId })),
  peopleList: people.map(({ userId }) => ({ userId })),
})

/** The fans whom a choice means now: its people, and those of its groups. */
export function ticksOf(fans: FriendGroup[], { groups, people }: Visibility) {
  const meant = new Set(groups.map(({ groupId }) => groupId))
  const members = fans.filter(({ groupId }) => meant.has(groupId)).flatMap(({ list }) => list)
  return [...members.map(({ followUserId }) => followUserId), ...people.map(({ userId }) => userId)]
}

/**
 * The other way round. A group is meant where its own line was ticked, with whoever joins it: fans who all
 * happen to be ticked are those fans and nobody else.
 */
export function chosenBy(
  fans: FriendGroup[],
  { ticked, meant }: { ticked: string[]; meant: string[] },
  before: Visibility,
): Pick<Visibility, 'groups' | 'people'> {
  const ids = new Set(ticked)
  const others = fans.filter(({ groupId }) => !meant.includes(groupId))
  const known = new Set(fans.flatMap(({ list }) => list.map(({ followUserId }) => followUserId)))
  // One in which nobody is now isn't listed, and stays chosen.
  const names = new Map([...before.groups, ...fans].map((one) => [one.groupId, one.groupName]))
  return {
    groups: meant.map((groupId) => ({ groupId, groupName: names.get(groupId)! })),
    people: [
      ...others.flatMap(({ list }) =>
        list
          .filter(({ followUserId }) => ids.has(followUserId))
          .map(({ followUserId: userId, name }) => ({ userId, name })),
      ),
      // Whoever follows no more is still meant, should they come back.
      ...before.people.filter(({ userId }) => ids.has(userId) && !known.has(userId)),
    ],
  }
}
