import type { OperatorApp } from '@/core/session'

/** The name with which a user signs in to this company: `name@company number`. */
export const companyAccountName = (name: string, company: OperatorApp) =>
  `${name.split('@')[0]}@${company.app_no}`
