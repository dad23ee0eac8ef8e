/*
 * Builds the browser app into `dist/app` and serves it in development and preview. Both servers
 * share one proxy table, which hands backend paths to a local process on `VELVORA_PORT`, or 9944
 * when that is unset. Other paths stay with Vite.
 */
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import Icons from 'unplugin-icons/vite'
import { defineConfig } from 'vite'
import {
  homeFiles,
  homeScreen,
  sitePages,
  precompressed,
  screenFiles,
  serverSettings,
  vantIconFile,
} from './scripts/vitePlugins.ts'
import { firstLook } from './scripts/firstLook.ts'

/**
 * Resolves against this file, so the working directory does not matter.
 */
const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const server = `http://127.0.0.1:${process.env.VELVORA_PORT ?? 9944}`
/**
 * A leading `^` makes Vite read the key as a regular expression, and the ending demands a whole
 * segment: `/pay`, `/pay/x` and `/pay?id=1` are forwarded, `/payment` is not.
 */
const proxy = {
  ...Object.fromEntries(
    [
      '/api',
      '/upload',
      '/uploadVideo',
      '/chat',
      '/media',
      '/papers',
      '/static/share',
      '/outside',
      '/pay',
      '/transfer',
      '/desk',
      '/test',
      '/excel',
    ].map((path) => [`^${path}(/|\\?|$)`, { target: server }]),
  ),
  '^/websocket/': { target: server, ws: true },
}

export default defineConfig({
  plugins: [
    vue(),
    Icons({ compiler: 'vue3' }),
    vantIconFile(),
    sitePages(),
    homeScreen(),
    screenFiles(),
    serverSettings(),
    firstLook(),
    precompressed(),
  ],
  resolve: {
    alias: { '@': at('./app'), '@contract': at('./contract') },
  },
  define: { __VUE_OPTIONS_API__: false },
  build: {
    outDir: 'dist/app',
    manifest: true,
    target: ['chrome97', 'safari15.4', 'firefox104'],
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: { codeSplitting: { groups: [homeFiles(at('./'))] } },
      // The first start is read by people who came to see shops.
      checks: { bundlerTimings: false },
    },
  },
  server: { proxy },
  preview: { proxy },
})
