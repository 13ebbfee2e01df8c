/**
 * Calls each time that an element comes within 100px of what its scroller shows; with `again` not for where it is now.
 * A busy phone tells several changes at once, and each of them counts. Answers what ends it.
 */
export function callWhenNear(
  element: Element,
  root: Element | null | undefined,
  onNear: () => void,
  { again: skipFirst = false } = {},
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
