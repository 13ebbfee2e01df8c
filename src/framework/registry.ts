import type { Component } from 'vue'

/**
 * The Vue components by their tag, e.g. `lx-header`. The descriptions in `pageTable/` refer to components by tag. Until
 * `further.ts` is loaded, this table contains only the components of the first page.
 */
const components: Record<string, Component> = {}

export function registerComponents(newComponents: typeof components) {
  Object.assign(components, newComponents)
}

export const componentByTag = (tag: string) =>
  Object.hasOwn(components, tag) ? components[tag] : undefined
