import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { defineConfig } from 'vitest/config'
import devServer from './devserver/plugin.ts'

// Tests live by the clock of the shops, wherever they run.
if (process.env.VITEST) process.env.TZ = 'Asia/Shanghai'

export default defineConfig(({ mode }) => ({
  base: './',
  // Tests know nothing of a deployment's settings: their server is the development server.
  envPrefix: mode === 'test' ? 'TEST_' : 'VITE_',
  plugins: [vue(), icons({ compiler: 'vue3', scale: 1 }), devServer()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  define: { __VUE_OPTIONS_API__: 'false' },
  server: { port: 8080 },
  preview: { port: 8080 },
  build: {
    target: 'es2020',
    // WebKit keeps a preload that failed, also over a fresh start.
    modulePreload: false,
    chunkSizeWarningLimit: 600,
    rolldownOptions: {
      optimization: { inlineConst: { mode: 'all' } },
      // What the first page does not use of these rooms follows it.
      treeshake: {
        moduleSideEffects: (id) => !/\/src\/(server|trade|data|framework)\/.*\.ts$/.test(id),
        manualPureFunctions: ['recordMethod', 'positionalMethod'],
      },
    },
  },
  test: {
    environment: 'happy-dom',
    // The quickest that keeps the test files apart.
    pool: 'vmThreads',
    include: ['{src,devserver,eslint,scripts}/**/*.test.{ts,js}'],
    restoreMocks: true,
    // The first world of a test takes a while where the machine is busy.
    hookTimeout: 60_000,
    testTimeout: 30_000,
  },
}))
