import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { useSharedDraft } from './sharedDraft'
import { screenKey, screens, type Screen } from './stack'

/** Screens listen to the page as soon as they are loaded. */
vi.hoisted(() => vi.stubGlobal('addEventListener', () => {}))

const kept = new Map<string, string>()
beforeEach(() => {
  kept.clear()
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
  })
  screens.value = []
})

const open = (id: number) => {
  screens.value = [...screens.value, { id, hooks: {}, closed: false } as unknown as Screen]
}
/** The draft as a screen's own set-up gets it. */
function draftAt(id: number, own = false) {
  const app = createApp({})
  app.provide(
    screenKey,
    screens.value.find((screen) => screen.id === id)!,
  )
  return app.runWithContext(() => useSharedDraft('work', () => ({ by: id, text: '' }), own))
}
/** All screens are there again, none of them set up. */
const reload = () => (screens.value = screens.value.map((screen) => ({ ...screen })))

it('belongs to the nearest editor below, through editors on editors and reloads', async () => {
  // Three editors, each with a screen of its own above it.
  for (const id of [1, 2, 3, 4, 5, 6]) open(id)
  draftAt(1, true).value.text = 'first'
  draftAt(2).value.text += ' editor'
  draftAt(3, true).value.text = 'second'
  await nextTick()
  expect(draftAt(5, true).value).toEqual({ by: 5, text: '' })
  reload()

  // The top one comes first, before its editor is set up again.
  draftAt(6).value.text = 'third'
  await nextTick()
  expect(draftAt(5, true).value).toEqual({ by: 5, text: 'third' })
  expect(draftAt(4).value).toEqual({ by: 3, text: 'second' })
  expect(draftAt(2).value).toEqual({ by: 1, text: 'first editor' })
  reload()
  expect(draftAt(6).value.text).toBe('third')
})

it('begins anew for a screen that was opened by its address, and leaves nothing of a closed one', async () => {
  open(7)
  const draft = draftAt(7)
  expect(draft.value.by).toBe(7)
  kept.clear()
  screens.value[0]!.closed = true
  draft.value.text = 'late'
  await nextTick()
  expect(kept.size).toBe(0)
})
