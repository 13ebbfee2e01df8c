// Handhelds and older phones have browsers of 2020, which lack these functions.
const add = (to: object, name: string, value: unknown) =>
  name in to || Object.defineProperty(to, name, { value, writable: true, configurable: true })

for (const list of [Array, String])
  add(list.prototype, 'at', function (this: ArrayLike<unknown>, place: number) {
    // With a length of 3, place -1 reads index 2, and -4 reads index -1, which is undefined.
    return this[place < 0 ? place + this.length : place]
  })

add(Object, 'hasOwn', (thing: object, name: PropertyKey) =>
  Object.prototype.hasOwnProperty.call(thing, name),
)

add(String.prototype, 'replaceAll', function (this: string, from: string | RegExp, to: string) {
  // Escapes each non-word character, so that `.` becomes `\.` and matches only a dot.
  const every = typeof from === 'string' ? RegExp(from.replace(/\W/g, '\\$&'), 'g') : from
  return this.replace(every, to)
})
