import type { Directive } from 'vue'
import { lxapp } from '@/core/lxapp'
import { isComposing } from '@/core/typing'
import { deliverInsertedCode } from '@/framework/scanner'

/** The typed text with full-width digits converted to normal ones, or undefined if it is not a number. */
export function normalizeNumber(typed: string): string | undefined {
  const text = typed.normalize('NFKC').replace('。', '.').trim()
  return /^-?\d*\.?\d*$/.test(text) ? text : undefined
}

/** `v-number` makes an input accept only numbers. `v-number="false"` has no effect. */
export const vNumber: Directive<HTMLInputElement, boolean | undefined> = {
  created(input, { value: isNumber = true }) {
    if (!isNumber) return
    markAsCodeFree(input)
    keepOutInsertedCodes(input)
    allowOnlyNumbers(input)
  },
}

/** Makes the scanner keep barcodes out of the input, where they would become a huge quantity. */
function markAsCodeFree(input: HTMLInputElement) {
  input.dataset.codefree = ''
}

/** Phone keyboards can also insert several characters at once, but hardly ever so many. */
const INSERTED_CODE = /^[a-z\d-]{8,}$/i

/** Some handhelds insert a scanned code as a whole instead of typing it. The input passes it on like any other scan. */
function keepOutInsertedCodes(input: HTMLInputElement) {
  input.addEventListener('beforeinput', (event) => {
    const text = event.data?.trim() ?? ''
    const isScanned = event.inputType === 'insertText' && INSERTED_CODE.test(text)
    if (!isScanned) return
    event.preventDefault()
    deliverInsertedCode(text, input)
  })
}

/** Restores the previous value if the user types anything but a number. Otherwise, "1,000" would be read as 1. */
function allowOnlyNumbers(input: HTMLInputElement) {
  let previousValue = ''
  const rememberValue = (event: Event) => {
    if (!isComposing(event)) previousValue = input.value
  }
  const correctValue = (event: Event) => {
    if (isComposing(event)) return
    const number = normalizeNumber(input.value)
    if (number === undefined) {
      lxapp.showTip('请输入数字！')
      input.value = previousValue
    } else if (number !== input.value) input.value = number
  }
  input.addEventListener('beforeinput', rememberValue)
  input.addEventListener('compositionstart', rememberValue)
  // A capturing listener runs before the listener of `v-model`, so that `v-model` reads the corrected value.
  input.addEventListener('input', correctValue, { capture: true })
}
