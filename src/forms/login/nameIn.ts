import type { OperatorApp } from '@/core/session'

/** The account name in one of the operator's companies: `name@number`. */
export const nameIn = (name: string, app: OperatorApp) => `${name.split('@')[0]}@${app.app_no}`
