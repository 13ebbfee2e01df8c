import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { defineConfig } from 'vitest/config'
import devServer from './devserver/plugin.ts'

export default defineConfig({
  base: './',
  plugins: [vue(), icons({ compiler: 'vue3', scale: 1 }), devServer()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  server: { port: 8080 },
  preview: { port: 8080 },
  build: {
    target: 'es2020',
    chunkSizeWarningLimit: 600,
    // Pages find their components by tag; some of these are also part of the first page.
    rolldownOptions: { checks: { ineffectiveDynamicImport: false } },
  },
  test: {
    environment: 'happy-dom',
    include: ['{src,devserver,eslint,scripts}/**/*.test.{ts,js}'],
    restoreMocks: true,
  },
})
