/**
 * A tap on a field causes a focus event and then a click event. The click comes at most this many milliseconds after
 * the focus. A later click is a second tap, with which the user places the caret.
 */
const TAP_DURATION = 500

/** Focus handler: selects the text of the field, so that typing replaces it. */
export function selectAll({ target }: Event) {
  const field = target as HTMLInputElement
  field.select()
  const cancelReselect = reselectAfterClick(field)
  setTimeout(cancelReselect, TAP_DURATION)
}

/**
 * Selects the text of a field again after the next click, because the browser removes the selection and places the
 * caret where the finger was. If the user types before that click, nothing is selected. The returned function cancels
 * the selection.
 */
export function reselectAfterClick(field: HTMLInputElement) {
  const reselect = () => {
    const textAtClick = field.value
    // The browser places the caret after this handler has run.
    setTimeout(() => {
      const isDeselected = field.selectionStart === field.selectionEnd
      const isUnchanged = field.value === textAtClick
      if (isDeselected && isUnchanged) field.select()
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
export const isWholeTextSelected = (field: HTMLInputElement) =>
  !!field.value &&
  field === document.activeElement &&
  field.selectionEnd! - field.selectionStart! === field.value.length

/**
 * Whether the user is still composing a word with an input method, for example for Chinese. Safari reports the Enter
 * key that completes the word only by the key code 229.
 */
export const isComposing = (event: Event & { isComposing?: boolean; keyCode?: number }) =>
  !!event.isComposing || event.keyCode === 229
