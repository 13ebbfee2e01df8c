import { loadRegistry } from '@/framework'

/** The table of all pages but the application's own forms. It follows the first page. */
export let pages: typeof import('@/framework/componentPage') | undefined

export async function loadPages() {
  const [table] = await Promise.all([import('@/framework/componentPage'), loadRegistry()])
  pages = table
}
