/** A tap that gave a field the focus ends within so many milliseconds; the next one places the caret. */
const TAP = 500

/** Selects what a field holds that gets the focus: what is typed takes its place. */
export function selectAll({ target }: Event) {
  const field = target as HTMLInputElement
  field.select()
  setTimeout(selectAtClick(field), TAP)
}

/**
 * Selects it again at the next click, unless something is typed before: a browser puts the caret where the finger was.
 * Answers how to call that off.
 */
export function selectAtClick(field: HTMLInputElement) {
  const again = () => {
    const { value } = field
    setTimeout(() => {
      const isLost = field.selectionStart === field.selectionEnd
      if (isLost && field.value === value) field.select()
    })
  }
  const end = () => {
    field.removeEventListener('click', again)
    field.removeEventListener('input', end)
  }
  field.addEventListener('click', again, { once: true })
  field.addEventListener('input', end)
  return end
}

/** Whether what a field holds is to be replaced by what is typed next. */
export const isSelected = (field: HTMLInputElement) =>
  !!field.value &&
  field === document.activeElement &&
  field.selectionEnd! - field.selectionStart! === field.value.length

/**
 * Whether a key or a change is part of a word that an input method, such as a Chinese one, still makes. Of the Enter
 * that ends it Safari tells that only by the code.
 */
export const isComposing = (event: Event & { isComposing?: boolean; keyCode?: number }) =>
  !!event.isComposing || event.keyCode === 229
