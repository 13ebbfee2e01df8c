import type { Form } from '@/framework'

/** Returns whether all conditions are met. Otherwise, shows the message of the first unmet condition. */
export function checkInput(form: Form, ...conditions: [isMet: unknown, message: string][]) {
  const unmetCondition = conditions.find(([isMet]) => !isMet)
  if (!unmetCondition) return true
  const [, message] = unmetCondition
  form.showTip(message)
  return false
}
