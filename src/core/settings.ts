/** Settings of a deployment, fixed when the client is built; `.env.example` explains them. */
const env = import.meta.env

export const SERVER = {
  url: env.VITE_SERVER_URL ?? '/api',
  version: 'morvi',
}

export interface DemoAccount {
  name: string
  password: string
}

/** Accounts to try the client with, by app; the sign-in page offers them where there are any. */
export const DEMO_ACCOUNTS: Record<number, DemoAccount | undefined> = {
  22: parseDemoAccount(env.VITE_DEMO_22),
  23: parseDemoAccount(env.VITE_DEMO_23),
}

function parseDemoAccount(setting?: string): DemoAccount | undefined {
  const [name, password] = setting?.split(':') ?? []
  return name && password ? { name, password } : undefined
}

export const WX_SDK_URL = env.VITE_WX_SDK_URL
export const WX_OAUTH_URL = env.VITE_WX_OAUTH_URL
/** The app's own id with WeChat, for shares from the container. */
export const WX_APP_KEY = env.VITE_WX_APP_KEY ?? ''
/** What the QR code of the about page says: the address of the maker's WeChat account, or its name. */
export const WX_ACCOUNT = env.VITE_WX_ACCOUNT ?? '澜星软件'
export const WX_THIRD_APP_ID = env.VITE_WX_THIRD_APP_ID ?? ''

/** Where WeChat's pay page returns to, and the page that it is told to have been opened from. */
export const PAY_RETURN_URL = env.VITE_PAY_RETURN_URL ?? ''
export const PAY_REFERRER = env.VITE_PAY_REFERRER ?? ''

/** Base addresses of the service's other clients, for links that are shared. */
export const OTHER_CLIENTS = {
  web: env.VITE_WEB_CLIENT_URL ?? '',
  center: env.VITE_TENANT_CENTER_URL ?? '',
  order: env.VITE_ORDER_CLIENT_URL ?? '',
  card: env.VITE_CARD_CLIENT_URL ?? '',
}
