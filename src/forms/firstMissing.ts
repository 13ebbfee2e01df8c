/** The message of the first condition that does not hold. */
export const firstMissing = (...conditions: [holds: unknown, message: string][]) =>
  conditions.find(([holds]) => !holds)?.[1]
