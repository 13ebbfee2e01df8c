/**
 * Settings of a deployment, fixed when the client is built. `.env.example` explains them. A setting that is left empty
 * has its default, like a missing one.
 */
const env = import.meta.env

export const SERVER = {
  url: env.VITE_SERVER_URL || '/api',
  version: 'morvi',
}

export interface DemoAccount {
  name: string
  password: string
}

/** Demo accounts by app id. The sign-in page offers them. */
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
/** The installed app's id at WeChat, used for sharing. */
export const WX_APP_KEY = env.VITE_WX_APP_KEY ?? ''
/** Content of the QR code on the about page: a URL, or by default the name of this app's WeChat account. */
export const WX_ACCOUNT = env.VITE_WX_ACCOUNT || '澜星软件'
export const WX_THIRD_APP_ID = env.VITE_WX_THIRD_APP_ID ?? ''

/** WeChat's payment page sends the user back to this URL. */
export const PAY_RETURN_URL = env.VITE_PAY_RETURN_URL ?? ''
/** The `Referer` header with which WeChat's payment page is opened. */
export const PAY_REFERRER = env.VITE_PAY_REFERRER ?? ''

/** URLs of other web apps that belong to this service, for links that users share. */
export const OTHER_CLIENTS = {
  web: env.VITE_WEB_CLIENT_URL ?? '',
  center: env.VITE_TENANT_CENTER_URL ?? '',
  order: env.VITE_ORDER_CLIENT_URL ?? '',
  card: env.VITE_CARD_CLIENT_URL ?? '',
}
