/*
 * Builds the page in `bare` into `dist/bare`, with paths taken from this file, not the working
 * directory.
 */
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  root: at('./bare'),
  base: '/test/bare/',
  plugins: [vue()],
  build: { outDir: at('../../dist/bare'), emptyOutDir: true },
})
