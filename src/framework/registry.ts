import type { Component } from 'vue'

/** Which tag is which screen component: at first those of the first page, then all. */
const components: Record<string, Component> = {}

export const registerComponents = (found: typeof components) =>
  void Object.assign(components, found)

export const componentByTag = (tag: string) =>
  Object.hasOwn(components, tag) ? components[tag] : undefined
