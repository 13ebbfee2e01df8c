/** More than a screen ahead: on a slow network, too, the next rows are there before a thumb reaches them. */
const NEAR = '800px'

/**
 * Calls each time that an element comes near what its scroller shows; with `again` not for where it is now.
 * A busy phone tells several changes at once, and each of them counts. Answers what ends it.
 */
export function whenNear(
  element: Element,
  root: Element | null | undefined,
  come: () => void,
  { again = false } = {},
) {
  let near = again
  const observer = new IntersectionObserver(
    (changes) => {
      for (const { isIntersecting } of changes) {
        if (isIntersecting && !near) come()
        near = isIntersecting
      }
    },
    { root, rootMargin: NEAR },
  )
  observer.observe(element)
  return () => observer.disconnect()
}
