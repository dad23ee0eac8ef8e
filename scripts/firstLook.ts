import { createHash } from 'node:crypto'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import Icons from 'unplugin-icons/vite'
import { build, type Plugin, type Rolldown } from 'vite'

const at = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url))

/** An icon as the writer takes it. */
const icon = (svg: string) =>
  `import { ssrRenderAttrs } from 'vue/server-renderer'
const [start, rest] = ${JSON.stringify([svg.slice(0, 4), svg.slice(4)])}
export default { setup: () => (_, push, part, attributes) => push(start + ssrRenderAttrs(attributes) + rest) }`

/** The parts of the home that `app/first/look.ts` shows, as functions that write text. */
async function compileLook() {
  const result = (await build({
    configFile: false,
    root: at(''),
    logLevel: 'warn',
    plugins: [vue(), Icons({ compiler: { compiler: icon } as never })],
    resolve: {
      alias: [
        { find: /^vue$/, replacement: at('app/first/vue.ts') },
        { find: 'vue/server-renderer', replacement: at('app/first/write.ts') },
        { find: '@/shell/screen', replacement: at('app/first/screen.ts') },
        { find: '@contract', replacement: at('contract') },
        { find: '@', replacement: at('app') },
      ],
    },
    ssr: { noExternal: true, target: 'webworker' },
    build: {
      ssr: at('app/first/look.ts'),
      write: false,
      minify: true,
      target: ['chrome97', 'safari15.4', 'firefox104'],
      rolldownOptions: { output: { format: 'iife' } },
    },
  })) as Rolldown.RolldownOutput
  return result.output[0].code
}

/**
 * The app's code, begun when the look has been painted: on a quick phone both are there at once, and
 * building the app would keep the goods away. A look that takes longer isn't waited for.
 */
const appAfterLook = (page: string) =>
  page.replace(
    /<script type="module" crossorigin src="([^"]+)"><\/script>/,
    `<link rel="modulepreload" crossorigin href="$1">
    <script>
      addEventListener('DOMContentLoaded', async () => {
        await Promise.race([window.look, new Promise((late) => setTimeout(late, 150))])
        import('$1')
      })
    </script>`,
  )

/** Puts the first look into the page. While one develops, the app comes without it. */
export function firstLook(): Plugin[] {
  let fileName = ''
  const look: Plugin = {
    name: 'first-look',
    apply: 'build',
    async buildStart() {
      const source = await compileLook()
      const mark = createHash('md5').update(source).digest('hex').slice(0, 8)
      fileName = `assets/look-${mark}.js`
      this.emitFile({ type: 'asset', fileName, source })
    },
    transformIndexHtml: () => [
      { tag: 'script', attrs: { defer: true, src: `/${fileName}` }, injectTo: 'head-prepend' },
    ],
  }
  const app: Plugin = {
    name: 'app-after-look',
    apply: 'build',
    transformIndexHtml: { order: 'post', handler: appAfterLook },
  }
  return [look, app]
}
