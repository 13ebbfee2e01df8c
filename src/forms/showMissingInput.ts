import type { Form } from '@/framework'

/** Shows the message of the first condition that is not met. Returns whether there was one. */
export function showMissingInput(form: Form, ...conditions: [holds: unknown, message: string][]) {
  const missing = conditions.find(([holds]) => !holds)
  if (missing) form.showTip(missing[1])
  return !!missing
}
