import type { OperatorApp } from '@/core/session'

/** The account name that signs in to one certain company: `name@company number`. */
export const companyAccountName = (name: string, company: OperatorApp) =>
  `${name.split('@')[0]}@${company.app_no}`
