import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const at = (folder: string) => fileURLToPath(new URL(folder, import.meta.url))

export default defineConfig({
  resolve: {
    alias: [
      { find: /^@\//, replacement: at('./app/') },
      { find: /^@contract\//, replacement: at('./contract/') },
      { find: /^@server\//, replacement: at('./server/') },
    ],
  },
  test: {
    include: ['{app,contract,server}/**/*.test.ts'],
    testTimeout: 20_000,
    hookTimeout: 60_000,
  },
})
