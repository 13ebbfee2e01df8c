/*
 * Shows only the first unmet condition's message, so callers should order their conditions
 * deliberately.
 */
import type { Form } from '@/framework'

export function checkInput(form: Form, ...conditions: [isMet: unknown, message: string][]) {
  const unmetCondition = conditions.find(([isMet]) => !isMet)
  if (!unmetCondition) return true
  const [, message] = unmetCondition
  form.showTip(message)
  return false
}
