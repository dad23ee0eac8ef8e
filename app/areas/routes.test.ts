/*
 * Searches the program's source text for the path of each route. A path must be named in quotes,
 * be put together by a template, or stand in `unopened`; one that stands there must not be named.
 */
import { expect, test } from 'vitest'
import type { RouteRow } from '@/shell/rows'
import { routes } from './routes'
import { unopened } from './unopened'

/**
 * Reads the file name out of the loader's own source text. A component outside a `screens` folder,
 * such as `./GroupInvitation.vue`, gives undefined.
 */
const screenFile = (path: string) =>
  /screens\/\w+\.vue/.exec(String((routes as Record<string, RouteRow>)[path]?.screen))?.[0]

test('something leads to each screen, or there is a reason why nothing does', () => {
  // The route tables are left out because they name every path themselves, which would make the
  // test pass for anything.
  const files = import.meta.glob<string>(
    ['/{app,contract,server}/**/*.{ts,vue}', '!**/*.test.ts', '!**/{routes,unopened}.ts'],
    { query: '?raw', import: 'default', eager: true },
  )
  // What only a screen opens that nothing opens can't be reached either.
  const isOpened = (path: string) => !(path in unopened)
  const shown = new Set(Object.keys(routes).filter(isOpened).map(screenFile))
  const closed = Object.keys(unopened)
    .map(screenFile)
    .filter((file) => file && !shown.has(file))
  // A screen names itself where it asks for its query.
  const code = Object.entries(files)
    .filter(([name]) => !closed.some((file) => name.endsWith(file!)))
    .map(([, text]) => text)
    .join('\n')
    .replaceAll(/\w+<\s*'pages\/[^>]*>/g, '')
  const isNamed = (path: string) => [`'${path}'`, `"${path}"`].some((word) => code.includes(word))
  // For `pages/share/${kind}` the start is cut off 'pages/share/list', and the rest, 'list', must
  // also stand in quotes somewhere.
  const madeUp = [...code.matchAll(/`([\w/]*)\$\{[^`}]*\}([\w/]*)`/g)]
  const leadsTo = (path: string) =>
    [path, path.replace('pages/', '')].some(isNamed) ||
    madeUp.some(
      ([, start = '', end = '']) =>
        (start + end).includes('/') &&
        path.startsWith(start) &&
        path.endsWith(end) &&
        isNamed(path.slice(start.length, path.length - end.length)),
    )
  expect(Object.keys(routes).filter((path) => !leadsTo(path) && !(path in unopened))).toEqual([])
  expect(Object.keys(unopened).filter(isNamed)).toEqual([])
})
