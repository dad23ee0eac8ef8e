import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, relative, sep } from 'node:path'
import { root } from './prepare.mjs'

const aliases = { '@/': 'app/', '@contract/': 'contract/', '@server/': 'server/' }
const shared = ['components', 'shell', 'platform', 'utils', 'store'].map((name) => `app/${name}/`)

/** Where a file stands, what it may not import, and the way out. */
const borders = [
  [
    /^contract\//,
    /^(app|server)\//,
    'what both sides say stands on neither; move the shared part here',
  ],
  [
    /^server\//,
    /^app\//,
    'the server knows no screen; a rule for both sides belongs in contract/rules/',
  ],
  [
    /^app\//,
    /^server\//,
    'ask the server by request; a rule for both sides belongs in contract/rules/',
  ],
  [
    /^app\/(pages|popups)\//,
    /^app\/(pages|popups)\//,
    'screens never import screens; move the part into app/areas/',
  ],
  [/^app\/areas\//, /^app\/(pages|popups)\//, 'a subject knows no screen; open it by its path'],
  [
    new RegExp(`^(${shared.join('|')})`),
    /^app\/(areas|pages|popups)\//,
    'shared parts know no subject; pass it in, or move this file into app/areas/',
  ],
]

const files = (folder) =>
  readdirSync(join(root, folder), { withFileTypes: true }).flatMap((entry) => {
    const path = `${folder}/${entry.name}`
    return entry.isDirectory() ? files(path) : /\.(ts|vue|css)$/.test(path) ? [path] : []
  })

const imports =
  /^\s*(?:import|export)\s+(type\s)?[^'"]*?from\s+['"]([^'"]+)['"]|import\(\s*['"]([^'"]+)['"]/gm

function target(file, specifier) {
  if (specifier.startsWith('.'))
    return relative(root, normalize(join(root, dirname(file), specifier))).replaceAll(sep, '/')
  for (const [alias, folder] of Object.entries(aliases))
    if (specifier.startsWith(alias)) return folder + specifier.slice(alias.length)
  return ''
}

let faults = 0
const complain = (file, line, text) => {
  faults++
  console.error(`${file}:${line}: ${text}`)
}

for (const file of ['app', 'contract', 'server'].flatMap(files)) {
  const code = readFileSync(join(root, file), 'utf8')
  const lineAt = (index) => code.slice(0, index).split('\n').length
  const test = file.endsWith('.test.ts')
  for (const match of code.matchAll(imports)) {
    const to = target(file, match[2] ?? match[3])
    if (!to || test) continue
    for (const [from, forbidden, way] of borders)
      if (from.test(file) && forbidden.test(to))
        complain(file, lineAt(match.index), `imports ${to}: ${way}`)
    if (
      file.startsWith('app/') &&
      to.startsWith('contract/') &&
      !to.startsWith('contract/rules/')
    ) {
      const onlyTypes = match[1] || /\{\s*type\s/.test(match[0])
      if (!onlyTypes && to !== 'contract/reply')
        complain(
          file,
          lineAt(match.index),
          `imports code of ${to}: use "import type", the app takes only types from there`,
        )
    }
  }
  const raw = /\bv-html\b/.exec(code)
  if (raw) complain(file, lineAt(raw.index), 'v-html runs what people write; show it as text')
  const fresh =
    !test &&
    /\bAbortSignal\.(timeout|any)\b|\.(toSorted|toReversed|toSpliced|with)\(|\(\?<[=!]/.exec(code)
  if (fresh && !file.startsWith('server/'))
    complain(
      file,
      lineAt(fresh.index),
      `${fresh[0]} is newer than the phones we build for (see "target" in vite.config.ts)`,
    )
  const height = /\b100vh\b/.exec(code)
  if (height)
    complain(file, lineAt(height.index), '100vh hides behind a phone browser’s bars; use 100dvh')
}
if (faults) process.exit(1)
