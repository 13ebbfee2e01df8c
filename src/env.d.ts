/**
 * Declares the build settings that code reads from `import.meta.env`. Each one is optional, so
 * callers must handle undefined, and a value that is set is text.
 */
interface ImportMetaEnv {
  readonly VITE_SERVER_URL?: string
  readonly VITE_DEMO_22?: string
  readonly VITE_DEMO_23?: string
  readonly VITE_WX_SDK_URL?: string
  readonly VITE_WX_OAUTH_URL?: string
  readonly VITE_WX_THIRD_APP_ID?: string
  readonly VITE_WX_APP_KEY?: string
  readonly VITE_WX_ACCOUNT?: string
  readonly VITE_PAY_RETURN_URL?: string
  readonly VITE_PAY_REFERRER?: string
  readonly VITE_WEB_CLIENT_URL?: string
  readonly VITE_TENANT_CENTER_URL?: string
  readonly VITE_ORDER_CLIENT_URL?: string
  readonly VITE_CARD_CLIENT_URL?: string
}
