import type { ScreenLoader } from '@/framework'

/** Which tag is which screen component. Its code arrives with the first page that shows it. */
export const registry: Record<string, ScreenLoader> = {
  'lx-container': () => import('@/kit/LxContainer.vue'),
  'lx-header': () => import('@/kit/LxHeader.vue'),
}
