import type { Form } from '@/framework'

/** Shows the message of the first condition that is not met. Returns false if all conditions are met. */
export function showMissingInput(form: Form, ...conditions: [isMet: unknown, message: string][]) {
  const unmetCondition = conditions.find(([isMet]) => !isMet)
  if (!unmetCondition) return false
  const [, message] = unmetCondition
  form.showTip(message)
  return true
}
