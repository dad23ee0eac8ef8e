import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const at = (folder: string) => fileURLToPath(new URL(folder, import.meta.url))

/** Without a mode the quick tests run, with `--mode slow` those that storm, kill and try at length. */
export default defineConfig(({ mode }) => ({
  resolve: {
    alias: [
      { find: /^@\//, replacement: at('./app/') },
      { find: /^@contract\//, replacement: at('./contract/') },
      { find: /^@server\//, replacement: at('./server/') },
    ],
  },
  test: {
    include: [`{app,contract,server}/**/*.${mode === 'slow' ? 'slow.' : ''}test.ts`],
    exclude: mode === 'slow' ? [] : ['**/*.slow.test.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // What is waited for comes late on a busy machine.
    expect: { poll: { timeout: 10_000 } },
  },
}))
