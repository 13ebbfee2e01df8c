/** A tap that gave a field the focus ends within so many milliseconds; the next one places the caret. */
const TAP_DURATION = 500

/** Selects what a field holds that gets the focus: what is typed takes its place. */
export function selectAll({ target }: Event) {
  const field = target as HTMLInputElement
  field.select()
  setTimeout(reselectAfterClick(field), TAP_DURATION)
}

/**
 * Selects it again at the next click, unless something is typed before: a browser puts the caret where the finger was.
 * Answers how to call that off.
 */
export function reselectAfterClick(field: HTMLInputElement) {
  const reselect = () => {
    const { value } = field
    setTimeout(() => {
      const isDeselected = field.selectionStart === field.selectionEnd
      if (isDeselected && field.value === value) field.select()
    })
  }
  const cancel = () => {
    field.removeEventListener('click', reselect)
    field.removeEventListener('input', cancel)
  }
  field.addEventListener('click', reselect, { once: true })
  field.addEventListener('input', cancel)
  return cancel
}

/** Whether what a field holds is to be replaced by what is typed next. */
export const isAllSelected = (field: HTMLInputElement) =>
  !!field.value &&
  field === document.activeElement &&
  field.selectionEnd! - field.selectionStart! === field.value.length

/**
 * Whether a key or a change is part of a word that an input method, such as a Chinese one, still makes. Of the Enter
 * that ends it Safari tells that only by the code.
 */
export const isComposing = (event: Event & { isComposing?: boolean; keyCode?: number }) =>
  !!event.isComposing || event.keyCode === 229
