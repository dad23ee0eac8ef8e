/*
 * Bundles `server/main.ts` for Node into `dist/server`, beside the browser build, so emptying one
 * folder spares the other.
 */
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'

const at = (folder: string) => fileURLToPath(new URL(folder, import.meta.url))

export default defineConfig({
  publicDir: false,
  resolve: {
    alias: [
      { find: /^@contract\//, replacement: at('./contract/') },
      { find: /^@server\//, replacement: at('./server/') },
    ],
  },
  build: {
    ssr: 'server/main.ts',
    outDir: 'dist/server',
    target: 'node20',
    emptyOutDir: true,
    sourcemap: true,
  },
})
