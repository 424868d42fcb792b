import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'

const src = fileURLToPath(new URL('./src', import.meta.url))

/** In development the practice service answers on the page's own origin and reloads with its code. */
function practiceService(): Plugin {
  return {
    name: 'practice-service',
    apply: 'serve',
    configureServer(server) {
      if (process.env.VITEST) return
      server.middlewares.use(async (request, response, next) => {
        try {
          const { answer } = await server.ssrLoadModule('/service/dev.ts')
          answer(request, response, next)
        } catch (error) {
          next(error)
        }
      })
    },
  }
}

/**
 * Left alone, the bundler makes a file of every icon that two pages share, a hundred for an editor, and a slow
 * line waits for each. So what eight pages or more have in common comes as one file. Sign-in and home, where
 * runs begin, do without it.
 */
const groups = [
  { name: 'first', tags: ['$initial' as const], priority: 3 },
  { name: 'common', minShareCount: 8 },
]

export default defineConfig(({ isSsrBuild }) => ({
  plugins: [vue(), practiceService()],
  resolve: {
    alias: [
      { find: /^@\//, replacement: `${src}/` },
      { find: /^~icons\/(\w+)$/, replacement: '@tabler/icons-vue/dist/esm/icons/$1.mjs' },
    ],
  },
  // All that a build takes from its surroundings: what begins like this is there for everybody to read.
  envPrefix: ['SERVICE_BASE_URL', 'OBJECT_STORAGE_BASE_URL', 'SHARE_WECHAT_APP_ID', 'SHARE_MINI_ORIGIN_ID'],
  // Neither we nor the controls write components in Vue's older form.
  define: { __VUE_OPTIONS_API__: 'false' },
  cacheDir: process.env.VITE_CACHE_DIR || 'node_modules/.vite',
  optimizeDeps: { exclude: ['@tabler/icons-vue'] },
  server: { host: '127.0.0.1' },
  build: isSsrBuild
    ? { outDir: 'dist/service', copyPublicDir: false, target: 'node20' }
    : {
        outDir: process.env.OUT_DIR || 'dist/client',
        target: 'es2022',
        emptyOutDir: true,
        rolldownOptions: {
          output: { codeSplitting: { groups } },
          // Some of what is imported late lies in the common file by now.
          checks: { ineffectiveDynamicImport: false },
        },
      },
  test: {
    include: ['src/**/*.test.ts', 'service/**/*.test.ts'],
    environment: 'node',
    // Tests that try hundreds of documents need more on a busy machine.
    testTimeout: 30_000,
    setupFiles: ['tests/unit.setup.ts'],
    env: { TZ: 'Asia/Shanghai' },
  },
}))
