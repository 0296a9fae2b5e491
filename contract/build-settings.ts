/** The build puts the texts of `build-settings-table.ts` in the place of these members. */
declare const __SETTINGS__: {
  readonly [Name in keyof typeof import('./build-settings-table').settings]: string
}

export const CLOUD_URL = __SETTINGS__.KELVANE_CLOUD_URL
export const HTTP_PROXY_TARGET = __SETTINGS__.KELVANE_HTTP_PROXY_TARGET
export const APP_API_BASE_URL = __SETTINGS__.KELVANE_APP_API_BASE_URL
export const APP_HTTPS_URL = __SETTINGS__.KELVANE_APP_HTTPS_URL
export const HTTP_API_BASE_URL = __SETTINGS__.KELVANE_HTTP_API_BASE_URL
export const HTTPS_URL = __SETTINGS__.KELVANE_HTTPS_URL
export const APP_API_WS_URL = __SETTINGS__.KELVANE_APP_API_WS_URL
export const RUNTIME_PROVISIONING = __SETTINGS__.KELVANE_RUNTIME_PROVISIONING
export const USB_DEVICE_DETECT = __SETTINGS__.KELVANE_USB_DEVICE_DETECT
export const WORKSPACE_SERVICE = __SETTINGS__.KELVANE_WORKSPACE_SERVICE
export const WORKSPACE_ENVIRONMENT = __SETTINGS__.KELVANE_WORKSPACE_ENVIRONMENT
/** Hosts that also have Python and its packages, for where the original ones are slow. Empty: there is none. */
export const PYTHON_MIRROR = __SETTINGS__.KELVANE_PYTHON_MIRROR
export const PYTHON_PACKAGES_MIRROR = __SETTINGS__.KELVANE_PYTHON_PACKAGES_MIRROR
/** A host that answers "/generate_204" wherever the whole internet is within reach. */
export const CONNECTIVITY_CHECK = __SETTINGS__.KELVANE_CONNECTIVITY_CHECK
/** Product analytics. Without a key nothing is sent. */
export const POSTHOG_API_KEY = __SETTINGS__.KELVANE_POSTHOG_API_KEY
export const POSTHOG_HOST = __SETTINGS__.KELVANE_POSTHOG_HOST
/** The product's own web site. */
export const SITE_URL = __SETTINGS__.KELVANE_SITE_URL
/** Where users write to. */
export const SUPPORT_EMAIL = __SETTINGS__.KELVANE_SUPPORT_EMAIL
/** Where the Help menu leads. */
export const DOCUMENTATION_URL = __SETTINGS__.KELVANE_DOCUMENTATION_URL
export const ISSUES_URL = __SETTINGS__.KELVANE_ISSUES_URL
export const RUNTIME_DOCUMENTATION_URL = __SETTINGS__.KELVANE_RUNTIME_DOCUMENTATION_URL
export const SKILL_REGISTRY_URL = __SETTINGS__.KELVANE_SKILL_REGISTRY_URL
/** The model providers' interfaces and, at the end, their pages for users. */
export const ANTHROPIC_URL = __SETTINGS__.KELVANE_ANTHROPIC_URL
export const OPENAI_URL = __SETTINGS__.KELVANE_OPENAI_URL
export const GOOGLE_URL = __SETTINGS__.KELVANE_GOOGLE_URL
export const OPENROUTER_URL = __SETTINGS__.KELVANE_OPENROUTER_URL
export const ARK_URL = __SETTINGS__.KELVANE_ARK_URL
export const MOONSHOT_URL = __SETTINGS__.KELVANE_MOONSHOT_URL
export const SILICONFLOW_URL = __SETTINGS__.KELVANE_SILICONFLOW_URL
export const MINIMAX_URL = __SETTINGS__.KELVANE_MINIMAX_URL
export const MINIMAX_CN_URL = __SETTINGS__.KELVANE_MINIMAX_CN_URL
export const MODELSTUDIO_URL = __SETTINGS__.KELVANE_MODELSTUDIO_URL
export const KIMI_URL = __SETTINGS__.KELVANE_KIMI_URL
export const OPENAI_PLATFORM_URL = __SETTINGS__.KELVANE_OPENAI_PLATFORM_URL
export const GOOGLE_AI_STUDIO_URL = __SETTINGS__.KELVANE_GOOGLE_AI_STUDIO_URL
export const MODELSTUDIO_PLATFORM_URL = __SETTINGS__.KELVANE_MODELSTUDIO_PLATFORM_URL
export const MINIMAX_PLATFORM_URL = __SETTINGS__.KELVANE_MINIMAX_PLATFORM_URL
export const MINIMAX_CN_PLATFORM_URL = __SETTINGS__.KELVANE_MINIMAX_CN_PLATFORM_URL
export const ARK_DOCUMENTATION_URL = __SETTINGS__.KELVANE_ARK_DOCUMENTATION_URL
/** Where users sign in to the model providers. */
export const OPENAI_SIGN_IN_URL = __SETTINGS__.KELVANE_OPENAI_SIGN_IN_URL
/** Several hosts, with blanks between. */
export const GOOGLE_SIGN_IN = __SETTINGS__.KELVANE_GOOGLE_SIGN_IN
export const QWEN = __SETTINGS__.KELVANE_QWEN
/** The application's ids at the providers. */
export const OPENAI_CLIENT_ID = __SETTINGS__.KELVANE_OPENAI_CLIENT_ID
export const MINIMAX_CLIENT_ID = __SETTINGS__.KELVANE_MINIMAX_CLIENT_ID
export const QWEN_CLIENT_ID = __SETTINGS__.KELVANE_QWEN_CLIENT_ID
/** The field of OpenAI's access tokens that holds the user's account. */
export const OPENAI_CLAIM = __SETTINGS__.KELVANE_OPENAI_CLAIM
export const NPM_REGISTRY = __SETTINGS__.KELVANE_NPM_REGISTRY
export const TELEGRAM_URL = __SETTINGS__.KELVANE_TELEGRAM_URL
export const DISCORD_URL = __SETTINGS__.KELVANE_DISCORD_URL
/** Each mail provider's hosts for receiving and sending, then pages for its users, with blanks between. */
export const MAIL_PROVIDER_ADDRESSES = {
  gmail: __SETTINGS__.KELVANE_GMAIL,
  outlook: __SETTINGS__.KELVANE_OUTLOOK_MAIL,
  qq: __SETTINGS__.KELVANE_QQ_MAIL,
  '163': __SETTINGS__.KELVANE_163_MAIL,
  '126': __SETTINGS__.KELVANE_126_MAIL,
}
/** Names of packages. */
export const DINGTALK_PLUGIN = __SETTINGS__.KELVANE_DINGTALK_PLUGIN
export const WHATSAPP_CLIENT = __SETTINGS__.KELVANE_WHATSAPP_CLIENT
