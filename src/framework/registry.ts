import type { Component } from 'vue'

/** All components that a page description can name, by tag. At start-up only those of the first page. */
const components: Record<string, Component> = {}

export const registerComponents = (found: typeof components) =>
  void Object.assign(components, found)

export const componentByTag = (tag: string) =>
  Object.hasOwn(components, tag) ? components[tag] : undefined
