/** A tap that gave a field the focus ends within so many milliseconds; the next one places the caret. */
const TAP = 500

/**
 * Selects what a field holds that gets the focus: what is typed takes its place. WebKit puts the caret where the finger
 * was once the tap has ended; then it is selected again.
 */
export function selectAll({ target }: Event) {
  const field = target as HTMLInputElement
  const { value } = field
  const again = () =>
    setTimeout(() => {
      const isLost = field.selectionStart === field.selectionEnd
      if (isLost && field.value === value) field.select()
    })
  field.select()
  field.addEventListener('click', again, { once: true })
  setTimeout(() => field.removeEventListener('click', again), TAP)
}

/**
 * Whether a key or a change is part of a word that an input method, such as a Chinese one, still makes. Of the Enter
 * that ends it Safari tells that only by the code.
 */
export const isComposing = (event: Event & { isComposing?: boolean; keyCode?: number }) =>
  !!event.isComposing || event.keyCode === 229
