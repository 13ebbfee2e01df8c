import type { Form } from '@/framework'

/** Tells the message of the first condition that does not hold; answers whether there is one. */
export function showMissingInput(form: Form, ...conditions: [holds: unknown, message: string][]) {
  const missing = conditions.find(([holds]) => !holds)
  if (missing) form.showTip(missing[1])
  return !!missing
}
