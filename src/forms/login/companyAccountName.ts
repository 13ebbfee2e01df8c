import type { OperatorApp } from '@/core/session'

/** The account name in one of the operator's companies: `name@number`. */
export const companyAccountName = (name: string, company: OperatorApp) =>
  `${name.split('@')[0]}@${company.app_no}`
