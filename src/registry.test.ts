/*
 * Compares the `lx-` tags quoted in the TypeScript sources under framework and forms with the keys
 * of the registry.
 */
import { expect, test } from 'vitest'
import { registry } from './registry'

const texts = import.meta.glob<string>('./{framework,forms}/**/*.ts', {
  eager: true,
  query: '?raw',
  import: 'default',
})

test('each component that a page or a tab names is registered', () => {
  const quoted = Object.values(texts).flatMap((text) => text.match(/'lx-[a-z-]+'/g) ?? [])
  const tags = quoted.map((tag) => tag.slice(1, -1))
  // Without this, a search that finds nothing would pass the next check.
  expect(tags).toContain('lx-bill-list')
  expect(tags.filter((tag) => !Object.hasOwn(registry, tag))).toEqual([])
})
