import { expect, it, vi } from 'vitest'

const area = (kept: Record<string, unknown>) => {
  const texts = new Map(Object.entries(kept).map(([key, value]) => [key, JSON.stringify(value)]))
  return {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => void texts.set(key, text),
    removeItem: (key: string) => void texts.delete(key),
  }
}

it('joins what a tab kept to what other tabs have brought', async () => {
  const tab = area({
    unsentMessages: [{ frame: { key: 'b' } }],
    halfWritten: { room: '马上就' },
  })
  vi.stubGlobal('sessionStorage', tab)
  vi.stubGlobal('localStorage', area({ unsentMessages: { a: { frame: { key: 'a' } } } }))
  await import('./formerTabs')
  const { storage } = await import('./storage')
  expect(Object.keys(storage.get('unsentMessages')!)).toEqual(['a', 'b'])
  expect(storage.get('halfWritten')).toEqual({ room: '马上就' })
  expect(tab.getItem('unsentMessages')).toBeNull()
})
