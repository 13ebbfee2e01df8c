/*
 * Mounts a ware with different pictures, tags and listeners and checks what it renders and which
 * listener a tap reaches.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import LxWare from './LxWare.vue'

const TEA = { name: '冰红茶', code: 'SP0020' }

// In the second row, the first entry of `image` has no `imagepath`, so the picture comes from the
// entry after it.
test.each([
  ['its own picture', { imagepath: '/a.png' }, /^\/a\.png\?.*w_200$/],
  ['the first of its pictures', { image: [{}, { imagepath: '/b.png' }] }, /^\/b\.png/],
  ['the default picture if it has none', { image: [] }, /^data:image\/svg/],
])('a ware shows %s', (_, pictures, address) => {
  const ware = mount(LxWare, { props: { ware: { ...TEA, ...pictures } } })
  expect(ware.get('img').attributes('src')).toMatch(address)
})

test('`tagged` shows the first character of each tag', () => {
  // The tag with an empty name has no first character to show and is left out, so three tags give
  // two elements.
  const tag = [{ name: '新品', stringvalue1: '#ff0000' }, { name: '' }, { name: '热销' }]
  const tagsOf = (tagged: boolean) =>
    mount(LxWare, { props: { ware: { ...TEA, tag }, tagged } }).findAll('.lx-ware__tag')
  expect(tagsOf(true).map((element) => element.text())).toEqual(['新', '热'])
  expect(tagsOf(false)).toEqual([])
})

test('name and picture are buttons only if there is a listener for them', async () => {
  const [open, pick] = [vi.fn(), vi.fn()]
  expect(mount(LxWare, { props: { ware: TEA } }).findAll('button')).toEqual([])
  const ware = mount(LxWare, { props: { ware: TEA, sku: '红,大', onOpen: open, onPick: pick } })
  await ware.get('[aria-label=选择冰红茶]').trigger('click')
  // Tapping the picture calls `onPick` alone; `onOpen` has to wait for the tap on the name.
  expect([open, pick].map((listener) => listener.mock.calls.length)).toEqual([0, 1])
  const name = ware.get('.lx-ware__name')
  expect(name.text().replace(/\s/g, '')).toBe('冰红茶红,大(SP0020)')
  await name.trigger('click')
  expect(open).toHaveBeenCalledOnce()
})
