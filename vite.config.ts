import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { defineConfig } from 'vitest/config'
import devServer from './devserver/plugin.ts'

// Tests run in the time zone of the shops, wherever the machine is.
if (process.env.VITEST) process.env.TZ = 'Asia/Shanghai'

export default defineConfig(({ mode }) => ({
  base: './',
  // Tests ignore the settings of a deployment (VITE_...), as their server is always the development server.
  envPrefix: mode === 'test' ? 'TEST_' : 'VITE_',
  plugins: [vue(), icons({ compiler: 'vue3', scale: 1 }), devServer()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  define: { __VUE_OPTIONS_API__: 'false' },
  server: { port: 8080 },
  preview: { port: 8080 },
  build: {
    // The build for tests lacks the settings of a deployment, so it must not replace the one in `dist`.
    outDir: mode === 'test' ? 'node_modules/.cache/test-build' : 'dist',
    target: 'es2020',
    // WebKit remembers a module preload that has failed and does not repeat it, not even after a reload.
    modulePreload: false,
    chunkSizeWarningLimit: 600,
    rolldownOptions: {
      optimization: { inlineConst: { mode: 'all' } },
      // Importing these files has no side effects. So the bundle of the first page only contains what that page uses
      // of them.
      treeshake: {
        moduleSideEffects: (id) =>
          !/\/src\/(actions|server|trade|data|framework|core\/comDriver)\/.*\.ts$/.test(id),
        // Calls of these functions are dropped if their result is unused. The bundler matches names, so nothing else may
        // have one of these names.
        manualPureFunctions: ['recordMethod', 'positionalMethod'],
      },
    },
  },
  test: {
    environment: 'happy-dom',
    // The fastest pool that still isolates the test files from each other.
    pool: 'vmThreads',
    include: ['{src,devserver,eslint,scripts}/**/*.test.{ts,js}'],
    restoreMocks: true,
    // Creating the data of the development server takes a while on a busy machine.
    hookTimeout: 60_000,
    testTimeout: 30_000,
  },
}))
