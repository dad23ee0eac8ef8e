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

/**
 * The ticks that show a choice: its people, and those of its groups. A group in which nobody is now
 * isn't listed and stands for itself, so that it stays chosen.
 */
export function ticksOf(fans: FriendGroup[], { groups, people }: Visibility) {
  const members = groups.flatMap(({ groupId }) => {
    const list = fans.find((group) => group.groupId === groupId)?.list ?? []
    return list.length ? list.map(({ followUserId }) => followUserId) : groupId
  })
  return [...members, ...people.map(({ userId }) => userId)]
}

/** The other way round. A group whose people are all ticked is meant as such, with whoever joins it. */
export function chosenBy(
  fans: FriendGroup[],
  ticked: string[],
  before: Visibility,
): Pick<Visibility, 'groups' | 'people'> {
  const ids = new Set(ticked)
  const isTicked = ({ followUserId }: { followUserId: string }) => ids.has(followUserId)
  const whole = fans.filter(({ list }) => list.length && list.every(isTicked))
  const others = fans.filter((group) => !whole.includes(group))
  const known = new Set(fans.flatMap(({ list }) => list.map(({ followUserId }) => followUserId)))
  return {
    groups: [
      ...whole.map(({ groupId, groupName }) => ({ groupId, groupName })),
      ...before.groups.filter(({ groupId }) => ids.has(groupId)),
    ],
    people: [
      ...others.flatMap(({ list }) =>
        list.filter(isTicked).map(({ followUserId: userId, name }) => ({ userId, name })),
      ),
      // Whoever follows no more is still meant, should they come back.
      ...before.people.filter(({ userId }) => ids.has(userId) && !known.has(userId)),
    ],
  }
}
