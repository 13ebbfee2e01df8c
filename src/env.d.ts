interface ImportMetaEnv {
  readonly VITE_SERVER_URL?: string
  readonly VITE_DEMO_22?: string
  readonly VITE_DEMO_23?: string
  readonly VITE_WX_SDK_URL?: string
  readonly VITE_WX_OAUTH_URL?: string
  readonly VITE_WX_THIRD_APP_ID?: string
}
