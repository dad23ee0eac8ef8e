/*
 * Reads the source of the app, the contract and the server as text and reports where it breaks the
 * project's rules. Each import is resolved to a path from the root and held against the borders
 * and the order of rooms and subjects; other patterns look for guarded writes to tables and for
 * features that phones lack. The lists of subjects and tables are themselves compared with the
 * folders and the schema, and paths named in the docs must exist. Every find goes through
 * `complain`, and a single one makes the run fail.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, relative, sep } from 'node:path'
import { root } from './prepare.mjs'

const aliases = { '@/': 'app/', '@contract/': 'contract/', '@server/': 'server/' }

/** The rooms of the app. Each knows those before it; the files beside them hold all together. */
const rooms = ['shell', 'platform', 'session', 'server', 'components', 'standIns', 'areas']

/** The subjects in `app/areas/`, in the same way. */
const subjects = [
  'tools',
  'sharing',
  'accounts',
  'addresses',
  'people',
  'products',
  'marketing',
  'orders',
  'chat',
  'album',
  'spaces',
  'teams',
  'billing',
  'wallet',
  'partners',
  'company',
  'stores',
  'goodsMap',
  'owner',
  'storefront',
]

/** The subjects in `server/domain/`. The files beside them know none of them. */
const serverSubjects = [
  'accounts',
  'addresses',
  'people',
  'products',
  'marketing',
  'wallet',
  'album',
  'spaces',
  'orders',
  'chat',
  'teams',
  'billing',
  'partners',
  'company',
  'stores',
  'goodsMap',
  'storefront',
  'owner',
]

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
    /^app\/areas\/(?!\w+\/routes\.ts)/,
    /^app\/areas\/\w+\/screens\//,
    'nobody imports a screen; open it by its path, and move what others use of it out of screens/',
  ],
]

/** The way out when a file of the app imports from a room or a subject that comes after its own. */
function tooEarly(file, to) {
  // A path splits into app, room and subject: `app/areas/chat/…` gives `app`, `areas`, `chat`. An
  // empty answer means the import is allowed. A file beside the rooms has no room from the list
  // and may import from all of them.
  const [app, room, subject] = file.split('/')
  const [otherApp, otherRoom, otherSubject] = to.split('/')
  if (app !== 'app' || otherApp !== 'app' || !rooms.includes(room)) return ''
  // From `shell` (0) to `areas` (6) is too early, while the way back is fine. A name outside the
  // list has index -1, passes here and is caught by the next check.
  if (rooms.indexOf(otherRoom) > rooms.indexOf(room))
    return `${room}/ comes before ${otherRoom}/ and doesn't know it; pass the part in, let it register here, or move this file`
  if (!rooms.includes(otherRoom))
    return 'what stands beside the rooms knows them, not they it; pass it in'
  // Past this line both files are in `areas`, and the importing one belongs to a listed subject.
  if (otherRoom !== 'areas' || !subjects.includes(subject)) return ''
  // `orders` (7) may not import from `chat` (8), but `chat` may import from `orders`.
  if (subjects.indexOf(otherSubject) > subjects.indexOf(subject))
    return `${subject} comes before ${otherSubject} and doesn't know it; open its screens by their paths, or move the part into the earlier subject`
  return ''
}

/** The same for the subjects of the server. */
function tooEarlyOnServer(file, to) {
  const [server, domain, subject] = file.split('/')
  const [, , otherSubject, deeper] = to.split('/')
  if (`${server}/${domain}` !== 'server/domain' || !to.startsWith('server/domain/')) return ''
  // Without a fourth part the import is of a file beside the subjects, which all may use. If the
  // importing file itself stands there, its index is -1, so every listed subject counts as later.
  if (!deeper || serverSubjects.indexOf(otherSubject) <= serverSubjects.indexOf(subject)) return ''
  return `${subject} comes before ${otherSubject} and doesn't know it; let the later one register with the earlier, as onErase and onPaid do, or join the two in server/families/`
}

const files = (folder) =>
  readdirSync(join(root, folder), { withFileTypes: true }).flatMap((entry) => {
    const path = `${folder}/${entry.name}`
    if (entry.isDirectory()) return files(path)
    return /\.(ts|vue|css)$/.test(path) ? [path] : []
  })

/**
 * The groups hold, in order: the word `type`, the source of a static import or export, that of an
 * `import()`, and the `src` of a style tag. The loop below reads them by number, so a new group
 * must not shift them.
 */
const imports =
  /^\s*(?:import|export)\s+(type\s)?(?:[^'"]*?from\s+)?['"]([^'"]+)['"]|import\(\s*['"]([^'"]+)['"]|<style[^>]* src="([^"]+)"/gm

function target(file, specifier) {
  // The result is written from the root with forward slashes, on Windows too, because the borders
  // and the order checks compare it in that form.
  if (specifier.startsWith('.'))
    return relative(root, normalize(join(root, dirname(file), specifier))).replaceAll(sep, '/')
  for (const [alias, folder] of Object.entries(aliases))
    if (specifier.startsWith(alias)) return folder + specifier.slice(alias.length)
  // Packages and built-in modules end here; the empty text tells the loop to leave them alone.
  return ''
}

/** The books of money, and tables whose state moves by a table of steps. */
const books = ['balance', 'entry', 'share']
const stepped = [
  'orderParcel',
  'afterSale',
  'addressChange',
  'partnership',
  'withdrawal',
  'allocation',
  'agency',
  'merchant',
  'groupApplication',
  'priceApplication',
]
/**
 * Makes `(?:balance|entry|share)` of the books. The patterns demand a bracket or comma right after
 * it, so a table whose name merely begins with `share` isn't caught.
 */
const anyOf = (tables) => `(?:${tables.join('|')})`

/** Tables that one place alone may write to, by a statement or only their state, and the way out. */
const guarded = [
  [
    new RegExp(
      String.raw`\.(?:insert|update|delete)\(${anyOf(books)}\)|\binto\(${anyOf(books)},`,
      'g',
    ),
    ['server/domain/wallet/ledger.ts', 'server/domain/wallet/shares.ts'],
    'writes to the books; money moves by transfer, payIn, release and giveBack alone',
  ],
  [
    new RegExp(String.raw`\.update\(${anyOf(stepped)}\)\s*\.set\(\{[^}]*\bstate\b`, 'g'),
    [],
    'writes a state beside its table of steps; use takeStep or stepAll',
  ],
  [
    /\.update\(shopOrder\)\s*\.set\(\{[^}]*\bstatus\b/g,
    ['server/domain/orders/order.ts'],
    'an order stands where its parcels do; let followParcels write that',
  ],
]

/** What the oldest browsers of "target" lack: the build makes syntax older, but adds no functions. */
const newerThanPhones = new RegExp(
  [
    /\b(AbortSignal\.(timeout|any)|URL\.(canParse|parse)|Promise\.(withResolvers|try))\b/,
    /\b((Object|Map)\.groupBy|Array\.fromAsync|OffscreenCanvas|adoptedStyleSheets)\b/,
    /\.(toSorted|toReversed|toSpliced|with|checkVisibility|roundRect|showPicker)\(/,
    /\brequestIdleCallback\(/,
    /\(\?<[=!]/,
  ]
    .map(({ source }) => source)
    .join('|'),
)

let faults = 0
/**
 * Only counts and prints, so one run shows all the faults; the exit code is set at the very end.
 */
const complain = (file, line, text) => {
  faults++
  console.error(`${file}:${line}: ${text}`)
}

// A folder missing from its list would have index -1, and imports from it would never count as too
// early.
for (const [folder, known] of [
  ['app/areas', subjects],
  ['server/domain', serverSubjects],
])
  for (const entry of readdirSync(join(root, folder), { withFileTypes: true }))
    if (entry.isDirectory() && !known.includes(entry.name))
      complain(
        `${folder}/${entry.name}`,
        1,
        'give this subject its place in the order in scripts/houseRules.mjs',
      )

// A guard goes astray in silence when its table has another name.
const schema = files('server/db/schema').map((file) => readFileSync(join(root, file), 'utf8'))
// Looks for the declaration as exact text, `export const entry = `, so a table declared in another
// form counts as missing.
for (const table of [...books, ...stepped])
  if (!schema.some((code) => code.includes(`export const ${table} = `)))
    complain(
      'scripts/houseRules.mjs',
      1,
      `guards the table ${table}, which isn't there; name what took its place`,
    )

for (const file of ['app', 'contract', 'server'].flatMap(files)) {
  const code = readFileSync(join(root, file), 'utf8')
  const lineAt = (index) => code.slice(0, index).split('\n').length
  const test = file.endsWith('.test.ts')
  for (const match of code.matchAll(imports)) {
    const to = target(file, match[2] ?? match[3] ?? match[4])
    // Tests may import across every border; only real targets in other files are checked.
    if (!to || test) continue
    for (const [from, forbidden, way] of borders)
      if (from.test(file) && forbidden.test(to))
        complain(file, lineAt(match.index), `imports ${to}: ${way}`)
    // At most one of the two answers, as a file is either in the app or in the server. A border
    // may complain about the same import as well.
    const way = tooEarly(file, to) || tooEarlyOnServer(file, to)
    if (way) complain(file, lineAt(match.index), `imports ${to}: ${way}`)
    if (
      file.startsWith('app/') &&
      to.startsWith('contract/') &&
      !to.startsWith('contract/rules/')
    ) {
      // Accepts `import type …` by the first group and `import { type …` by the text of the match.
      // An `import()` has neither, so it counts as code.
      const onlyTypes = match[1] || /\{\s*type\s/.test(match[0])
      if (!onlyTypes && to !== 'contract/reply')
        complain(
          file,
          lineAt(match.index),
          `imports code of ${to}: use "import type", the app takes only types from there`,
        )
    }
  }
  // `matchAll` needs the `g` flag on each pattern in `guarded` and throws without it. It works on
  // a copy, so no position carries over from one file to the next.
  if (file.startsWith('server/') && !test)
    for (const [written, places, way] of guarded)
      if (!places.includes(file))
        for (const { index } of code.matchAll(written)) complain(file, lineAt(index), way)
  const unread = file.startsWith('server/db/schema/') && /\.desc\(\)(?!\s*\.nulls)/.exec(code)
  if (unread)
    complain(
      file,
      lineAt(unread.index),
      'puts nulls last, and no list that asks for desc(…) is read by it; leave .desc() out, or add .nullsFirst()',
    )
  const raw = /\bv-html\b/.exec(code)
  if (raw) complain(file, lineAt(raw.index), 'v-html runs what people write; show it as text')
  // `exec` without the `g` flag finds the first place alone, so a file with several such features
  // shows the next one after the first is gone. Server files are left out, since they don't run on
  // phones.
  const fresh = !test && newerThanPhones.exec(code)
  if (fresh && !file.startsWith('server/'))
    complain(
      file,
      lineAt(fresh.index),
      `${fresh[0]} is newer than the phones we build for (see "target" in vite.config.ts)`,
    )
  const past = /\bObject\.assign\(store\b/.exec(code)
  if (past && !file.startsWith('app/session/'))
    complain(
      file,
      lineAt(past.index),
      'fills the store past its types; use remember(), or hand it to the screen in its query',
    )
  const height = /\b100vh\b/.exec(code)
  if (height)
    complain(file, lineAt(height.index), '100vh hides behind a phone browser’s bars; use 100dvh')
}
// How-tos go astray in silence when what they name has moved.
for (const file of [
  'README.md',
  ...readdirSync(join(root, 'docs')).map((name) => `docs/${name}`),
]) {
  if (!file.endsWith('.md')) continue
  const text = readFileSync(join(root, file), 'utf8')
  const named = /`((?:app|contract|docs|public|scripts|server|tests)\/[\w./-]+)`/g
  for (const { 1: path, index } of text.matchAll(named))
    if (!existsSync(join(root, path)))
      complain(
        file,
        text.slice(0, index).split('\n').length,
        `names ${path}, which isn't there; name what took its place`,
      )
}
// Comes after the last check, so that whoever runs this gets the full list and a failing exit
// code.
if (faults) process.exit(1)
