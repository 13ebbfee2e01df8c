import { loadRegistry } from '@/framework'

/** All pages but the first and the sign-in. They follow the first page. */
export let pages: typeof import('./further') | undefined

export async function loadPages() {
  const [further] = await Promise.all([import('./further'), loadRegistry()])
  pages = further
}
