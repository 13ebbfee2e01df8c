/**
 * Calls `onNear` each time the element comes within 100px of the visible part of its scroll container `root`. With
 * `skipFirst`, an element that is near from the start counts only after it has moved away and come back. Returns a
 * function that stops the calls.
 */
export function callWhenNear(
  element: Element,
  root: Element | null | undefined,
  onNear: () => void,
  { skipFirst = false } = {},
) {
  let isNear = skipFirst
  const observer = new IntersectionObserver(
    (changes) => {
      for (const { isIntersecting } of changes) {
        if (isIntersecting && !isNear) onNear()
        isNear = isIntersecting
      }
    },
    { root, rootMargin: '100px' },
  )
  observer.observe(element)
  return () => observer.disconnect()
}
