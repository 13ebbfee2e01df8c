/*
 * Checks which component descriptions come out of small page designs built by `page`, and whether
 * a header is found among them.
 */
import { expect, test } from 'vitest'
import { createControls, getPageHasHeader } from './pageDesign'

const page = (...controls: { type: string; [key: string]: unknown }[]) => ({
  content: { title: '今日特价', controls },
})

test('blocks become components, and unknown ones are left out', () => {
  // Neither `image` nor `x` has a tag, so only the `ad` block remains, and its `space` is kept.
  const components = createControls(
    page({ type: 'image' }, { type: 'ad', space: 8 }, { type: 'x' }),
  )
  expect(components).toEqual([{ param: { type: 'lx-ad', space: 8 } }])
  expect(getPageHasHeader(components)).toBe(false)
  expect(createControls({})).toEqual([])
})

test('a header has the known buttons and its title', () => {
  const header = {
    type: 'header',
    left: { type: 'close' },
    title: { type: 'name' },
    right: { type: 'x' },
  }
  // The right button has an unknown type, so no `right` part is expected.
  const components = createControls(page(header))
  expect(components).toEqual([
    {
      param: {
        type: 'lx-header',
        left: { icon: 'back', action: 'cancel', param: {} },
        title: { type: 'caption', param: { caption: '今日特价' } },
      },
    },
  ])
  expect(getPageHasHeader(components)).toBe(true)
})
