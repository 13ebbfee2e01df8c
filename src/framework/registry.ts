import type { Component } from 'vue'

/** Which tag is which screen component: at first those of the first page, then all. */
const screens: Record<string, Component> = {}

export const registerScreens = (found: typeof screens) => void Object.assign(screens, found)

export const screenOf = (tag: string) => (Object.hasOwn(screens, tag) ? screens[tag] : undefined)
