import type { Component } from 'vue'

/** The components that a page description can name, by tag. Until `further.ts` is loaded, only those of the first page. */
const components: Record<string, Component> = {}

export function registerComponents(newComponents: typeof components) {
  Object.assign(components, newComponents)
}

export const componentByTag = (tag: string) =>
  Object.hasOwn(components, tag) ? components[tag] : undefined
