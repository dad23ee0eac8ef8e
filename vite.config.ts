import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import Icons from 'unplugin-icons/vite'
import Components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'
import { precompressed, vantIconFile } from './scripts/vitePlugins.ts'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const { version } = JSON.parse(readFileSync(at('./package.json'), 'utf8')) as { version: string }
const server = `http://127.0.0.1:${process.env.VELVORA_PORT ?? 9944}`
const proxy = {
  ...Object.fromEntries(
    ['/api', '/upload', '/uploadVideo', '/chat', '/static/share', '/media'].map((path) => [
      `^${path}(/|\\?|$)`,
      { target: server },
    ]),
  ),
  '^/websocket/': { target: server, ws: true },
}

export default defineConfig({
  plugins: [
    vue(),
    Components({ dirs: [], dts: false, resolvers: [VantResolver()] }),
    Icons({ compiler: 'vue3' }),
    vantIconFile(),
    precompressed(),
  ],
  resolve: {
    alias: { '@': at('./app'), '@contract': at('./contract') },
  },
  define: { __APP_VERSION__: JSON.stringify(version) },
  build: { outDir: 'dist/app', target: ['chrome97', 'safari15.4', 'firefox104'] },
  server: { proxy },
  preview: { proxy },
})
