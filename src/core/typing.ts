/** How long a tap that focuses a field lasts, in milliseconds. A later tap is meant to place the caret. */
const TAP_DURATION = 500

/** Focus handler: selects the text of the field, so that typing replaces it. */
export function selectAll({ target }: Event) {
  const field = target as HTMLInputElement
  field.select()
  setTimeout(reselectAfterClick(field), TAP_DURATION)
}

/**
 * Selects the text again after the next click, because browsers then place the caret where the finger was. Does
 * nothing if the user types first. Returns a function that cancels it.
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

/** Whether the whole text of the field is selected, so that typing replaces it. */
export const isAllSelected = (field: HTMLInputElement) =>
  !!field.value &&
  field === document.activeElement &&
  field.selectionEnd! - field.selectionStart! === field.value.length

/**
 * Whether an input method, for Chinese for example, is still composing a word. For the Enter key that ends the word,
 * Safari reports this only by the key code 229.
 */
export const isComposing = (event: Event & { isComposing?: boolean; keyCode?: number }) =>
  !!event.isComposing || event.keyCode === 229
