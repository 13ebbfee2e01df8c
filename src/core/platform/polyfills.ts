// Handheld scanners and older phones still have browsers of 2020. This file adds the functions that are missing there.
function addIfMissing(owner: object, name: string, value: unknown) {
  if (name in owner) return
  Object.defineProperty(owner, name, { value, writable: true, configurable: true })
}

for (const list of [Array, String])
  addIfMissing(list.prototype, 'at', function (this: ArrayLike<unknown>, index: number) {
    const indexFromStart = index < 0 ? this.length + index : index
    return this[indexFromStart]
  })

addIfMissing(Object, 'hasOwn', (thing: object, name: PropertyKey) =>
  Object.prototype.hasOwnProperty.call(thing, name),
)

addIfMissing(
  String.prototype,
  'replaceAll',
  function (this: string, from: string | RegExp, to: string) {
    const pattern = typeof from === 'string' ? RegExp(from.replace(/\W/g, '\\$&'), 'g') : from
    return this.replace(pattern, to)
  },
)
