import type { Directive } from 'vue'
import { lxapp } from '@/core/lxapp'
import { isComposing } from '@/core/typing'

/** What was typed into a field for a number, with full-width digits as digits; nothing when it is none. */
export function normalizeNumber(typed: string): string | undefined {
  const text = typed.normalize('NFKC').replace('。', '.').trim()
  return /^-?\d*\.?\d*$/.test(text) ? text : undefined
}

/** An input that takes a number and nothing else: "1,000" would count as 1, and a scanned code as trillions. */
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
    // The capturing listener comes before that of the model.
    const rejectNonNumber = (event: Event) => {
      if (isComposing(event)) return
      const text = normalizeNumber(input.value)
      if (text === undefined) lxapp.showTip('请输入数字！')
      if (text !== input.value) input.value = text ?? previousValue
    }
    input.addEventListener('input', rejectNonNumber, true)
  },
}
