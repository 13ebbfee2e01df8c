import type { Directive } from 'vue'
import { lxapp } from '@/core/lxapp'
import { isComposing } from '@/core/typing'

/** The typed text with full-width digits converted to normal ones, or undefined if it is not a number. */
export function normalizeNumber(typed: string): string | undefined {
  const text = typed.normalize('NFKC').replace('。', '.').trim()
  return /^-?\d*\.?\d*$/.test(text) ? text : undefined
}

/**
 * `v-number` makes an input accept only numbers, as "1,000" would be read as 1. It also marks the input, so that a scanned
 * barcode does not end up there as a huge quantity.
 */
export const vNumber: Directive<HTMLInputElement, boolean | undefined> = {
  created(input, { value: isNumber = true }) {
    if (!isNumber) return
    input.dataset.codefree = ''
    let previousValue = ''
    const rememberValue = (event: Event) => {
      if (!isComposing(event)) previousValue = input.value
    }
    input.addEventListener('beforeinput', rememberValue)
    input.addEventListener('compositionstart', rememberValue)
    // A capturing listener runs before the one of `v-model`.
    const rejectNonNumber = (event: Event) => {
      if (isComposing(event)) return
      const text = normalizeNumber(input.value)
      if (text === undefined) lxapp.showTip('请输入数字！')
      if (text !== input.value) input.value = text ?? previousValue
    }
    input.addEventListener('input', rejectNonNumber, true)
  },
}
