/*
 * Reads the server's own source with the TypeScript compiler to find the columns of `account` and
 * `shop` that some call writes. Columns that no call writes must be just those listed with a
 * reason, so a new column fails the test until it is written somewhere or explained.
 */
import { getTableColumns } from 'drizzle-orm'
import ts from 'typescript'
import { expect, test } from 'vitest'
import { root } from '../settings'
import { account, shop } from './schema'

const tables = { account, shop }
type Table = keyof typeof tables

/** What nobody changes, and why that is well. */
const reasons: Record<Table, Record<string, string>> = {
  account: {
    id: 'given once',
    birthday: 'no screen asks for it; the list of members has a place for it',
    sex: 'as the birthday',
    createTime: 'given once',
  },
  shop: {
    qrCode: 'phones draw the code of a shop themselves',
    qrCodeTwo: 'as the first one',
    more: 'nothing reads it',
  },
}

/**
 * Leaves out folders and files named demo, testing or schema, as well as tests: a column that only
 * these write counts as unwritten.
 */
const isRealWork = (path: string) =>
  path.startsWith(`${root}/server/`) && !/\/(demo|testing|schema)(\/|\.ts$)|\.test\.ts$/.test(path)

/** The functions through which an account is written, and where its values stand among their arguments. */
const writers: Record<string, number> = { createAccount: 1, changeAccount: 2 }

/** The table that a call writes to, and the values: `db.update(shop).set({ … })`, `changeAccount(…)`. */
function writing(call: ts.CallExpression): [Table, ts.Expression] | undefined {
  // A writer's values are found by position: for `changeAccount(a, b, c)` that is `c`, at index 2.
  const { expression: callee, arguments: given } = call
  const writer = ts.isIdentifier(callee) ? writers[callee.text] : undefined
  if (writer !== undefined && given[writer]) return ['account', given[writer]]
  if (!ts.isPropertyAccessExpression(callee) || !/^(set|values)$/.test(callee.name.text)) return
  // The table must be named directly before the call: `db.insert(shop).values(…)` gives "shop",
  // while other chains give "" and are passed over.
  const table = /\.(?:update|insert)\((\w+)\)$/.exec(callee.expression.getText())?.[1] ?? ''
  return table in tables && given[0] ? [table as Table, given[0]] : undefined
}

function writtenColumns() {
  const path = ts.findConfigFile(root, ts.sys.fileExists)!
  const { config } = ts.readConfigFile(path, ts.sys.readFile)
  const { options } = ts.parseJsonConfigFileContent(config, ts.sys, root)
  // The program holds what `start.ts` reaches through its imports; a file that nothing there
  // imports isn't looked at.
  const program = ts.createProgram([`${root}/server/start.ts`], options)
  const checker = program.getTypeChecker()
  const written = { account: new Set<string>(), shop: new Set<string>() }
  function visit(node: ts.Node) {
    // Who leaves is emptied, which gives nobody anything.
    if (ts.isCallExpression(node) && node.expression.getText() === 'onErase') return
    // Returning before `forEachChild` skips the whole body, with the calls in it.
    if (ts.isFunctionDeclaration(node) && node.name?.text === 'eraseAccount') return
    const found = ts.isCallExpression(node) && writing(node)
    if (found) {
      const [table, values] = found
      // The type is asked, not the text, so that spread objects and variables tell their columns
      // too.
      const names = checker
        .getTypeAtLocation(values)
        .getProperties()
        .map(({ name }) => name)
      // A function that writes whatever it is given says nothing; those who call it do.
      if (names.length < Object.keys(getTableColumns(tables[table])).length)
        for (const name of names) written[table].add(name)
    }
    ts.forEachChild(node, visit)
  }
  for (const file of program.getSourceFiles()) if (isRealWork(file.fileName)) visit(file)
  return written
}

test('whatever an account or a shop may have, somebody can give it', () => {
  const written = writtenColumns()
  const left = (table: Table) =>
    Object.keys(getTableColumns(tables[table])).filter((column) => !written[table].has(column))
  // Arrays are compared in order, so the reasons have to stand in the order of the table's
  // columns.
  expect({ account: left('account'), shop: left('shop') }).toEqual({
    account: Object.keys(reasons.account),
    shop: Object.keys(reasons.shop),
  })
}, 60_000)
