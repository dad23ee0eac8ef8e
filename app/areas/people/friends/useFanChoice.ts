import { computed, reactive, ref } from 'vue'
import { readFriends } from '../reads'
import type { RelationKind } from '@contract/rules/relation'
import { useReading, whenRead } from '@/server/reading'
import { useDraft } from '@/shell/screen'

/** Friends to be looked for and ticked, for `FanChoice`. All of them are here: a search hides some, and forgets none. */
export function useFanChoice({
  kind = 'fans',
  ticked: start = [],
}: { kind?: RelationKind; ticked?: string[] } = {}) {
  const ticked = useDraft('ticked', () => start)
  const name = ref('')
  const { data, failed, load } = useReading(() => readFriends(kind))
  const groups = computed(() =>
    data.value?.list.map((group) => ({
      ...group,
      list: group.list.filter((friend) => friend.name.includes(name.value.trim())),
    })),
  )
  const all = computed(() => data.value?.list.flatMap(({ list }) => list) ?? [])
  const chosen = computed(() => {
    const on = new Set(ticked.value)
    return all.value.filter(({ followUserId }) => on.has(followUserId))
  })
  /** For a tap that came before the friends: what is chosen among them, once they are there. */
  const whenChosen = async () => {
    const read = await whenRead(
      () => data.value,
      () => failed.value,
    )
    return read && chosen.value
  }
  void load()
  return reactive({ whenChosen, data, failed, load, name, groups, all, ticked, chosen })
}
