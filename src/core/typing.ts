/**
 * A click within this many milliseconds after the focus event belongs to the same tap. A later click is a second tap,
 * with which the user places the cursor.
 */
const TAP_DURATION = 500

/** Focus handler: selects the text of the field, so that typing replaces it. */
export function selectAll({ target }: Event) {
  const field = target as HTMLInputElement
  field.select()
  const stopWaitingForClick = reselectAfterClick(field)
  setTimeout(stopWaitingForClick, TAP_DURATION)
}

/** Selects the text again if the browser has removed the selection and the text is unchanged since the click. */
function restoreSelection(field: HTMLInputElement, textAtClick: string) {
  const isDeselected = field.selectionStart === field.selectionEnd
  const isUnchanged = field.value === textAtClick
  if (isDeselected && isUnchanged) field.select()
}

/**
 * Selects the text of a field again after the next click, because the browser removes the selection at a click. If the
 * user types first, nothing is selected. The returned function ends the wait for the click.
 */
export function reselectAfterClick(field: HTMLInputElement) {
  const reselectText = () => {
    const textAtClick = field.value
    // The browser removes the selection only after this handler, so the text is selected again a moment later.
    setTimeout(() => restoreSelection(field, textAtClick))
  }
  const stopWaitingForClick = () => field.removeEventListener('click', reselectText)
  field.addEventListener('click', reselectText, { once: true })
  field.addEventListener('input', stopWaitingForClick, { once: true })
  return stopWaitingForClick
}

/** Whether the whole text of the field is selected, so that typing replaces it. */
export const isWholeTextSelected = (field: HTMLInputElement) =>
  !!field.value &&
  field === document.activeElement &&
  field.selectionEnd! - field.selectionStart! === field.value.length

/** In Safari, the Enter key that ends the input of a Chinese word has this key code, but `isComposing` is false. */
const KEY_CODE_WHILE_COMPOSING = 229

/** Whether a key belongs to a word that the user is still composing with an input method, for example for Chinese. */
export const isComposing = (event: Event & { isComposing?: boolean; keyCode?: number }) =>
  !!event.isComposing || event.keyCode === KEY_CODE_WHILE_COMPOSING

/** Closes the phone's keyboard on Enter. An Enter that only confirms a word, e.g. while typing Chinese, is ignored. */
export function leaveField(event: KeyboardEvent) {
  if (!isComposing(event)) (event.target as HTMLElement).blur()
}
