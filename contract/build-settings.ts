/** Texts that the build puts in place of these names. */
declare const __KELVANE_CLOUD_URL__: string
declare const __KELVANE_HTTP_PROXY_TARGET__: string
declare const __KELVANE_APP_API_BASE_URL__: string
declare const __KELVANE_APP_HTTPS_URL__: string
declare const __KELVANE_HTTP_API_BASE_URL__: string
declare const __KELVANE_HTTPS_URL__: string
declare const __KELVANE_APP_API_WS_URL__: string
declare const __KELVANE_RUNTIME_PROVISIONING__: string
declare const __KELVANE_USB_DEVICE_DETECT__: string
declare const __KELVANE_WORKSPACE_SERVICE__: string
declare const __KELVANE_WORKSPACE_ENVIRONMENT__: string
declare const __KELVANE_PYTHON_MIRROR__: string
declare const __KELVANE_PYTHON_PACKAGES_MIRROR__: string
declare const __KELVANE_CONNECTIVITY_CHECK__: string
declare const __KELVANE_POSTHOG_API_KEY__: string
declare const __KELVANE_POSTHOG_HOST__: string
declare const __KELVANE_SITE_URL__: string
declare const __KELVANE_SUPPORT_EMAIL__: string
declare const __KELVANE_DOCUMENTATION_URL__: string
declare const __KELVANE_ISSUES_URL__: string
declare const __KELVANE_RUNTIME_DOCUMENTATION_URL__: string
declare const __KELVANE_ANTHROPIC_URL__: string
declare const __KELVANE_OPENAI_URL__: string
declare const __KELVANE_GOOGLE_URL__: string
declare const __KELVANE_OPENROUTER_URL__: string
declare const __KELVANE_ARK_URL__: string
declare const __KELVANE_MOONSHOT_URL__: string
declare const __KELVANE_SILICONFLOW_URL__: string
declare const __KELVANE_MINIMAX_URL__: string
declare const __KELVANE_MINIMAX_CN_URL__: string
declare const __KELVANE_MODELSTUDIO_URL__: string
declare const __KELVANE_KIMI_URL__: string
declare const __KELVANE_OPENAI_SIGN_IN_URL__: string
declare const __KELVANE_GOOGLE_SIGN_IN__: string
declare const __KELVANE_QWEN__: string
declare const __KELVANE_OPENAI_CLIENT_ID__: string
declare const __KELVANE_MINIMAX_CLIENT_ID__: string
declare const __KELVANE_QWEN_CLIENT_ID__: string
declare const __KELVANE_OPENAI_CLAIM__: string
declare const __KELVANE_NPM_REGISTRY__: string
declare const __KELVANE_TELEGRAM_URL__: string
declare const __KELVANE_DISCORD_URL__: string
declare const __KELVANE_GMAIL__: string
declare const __KELVANE_OUTLOOK_MAIL__: string
declare const __KELVANE_QQ_MAIL__: string
declare const __KELVANE_163_MAIL__: string
declare const __KELVANE_126_MAIL__: string
declare const __KELVANE_SKILL_REGISTRY_URL__: string
declare const __KELVANE_OPENAI_PLATFORM_URL__: string
declare const __KELVANE_GOOGLE_AI_STUDIO_URL__: string
declare const __KELVANE_MODELSTUDIO_PLATFORM_URL__: string
declare const __KELVANE_MINIMAX_PLATFORM_URL__: string
declare const __KELVANE_MINIMAX_CN_PLATFORM_URL__: string
declare const __KELVANE_ARK_DOCUMENTATION_URL__: string
declare const __KELVANE_DINGTALK_PLUGIN__: string
declare const __KELVANE_WHATSAPP_CLIENT__: string

export const CLOUD_URL: string = __KELVANE_CLOUD_URL__
export const HTTP_PROXY_TARGET: string = __KELVANE_HTTP_PROXY_TARGET__
export const APP_API_BASE_URL: string = __KELVANE_APP_API_BASE_URL__
export const APP_HTTPS_URL: string = __KELVANE_APP_HTTPS_URL__
export const HTTP_API_BASE_URL: string = __KELVANE_HTTP_API_BASE_URL__
export const HTTPS_URL: string = __KELVANE_HTTPS_URL__
export const APP_API_WS_URL: string = __KELVANE_APP_API_WS_URL__
export const RUNTIME_PROVISIONING: string = __KELVANE_RUNTIME_PROVISIONING__
export const USB_DEVICE_DETECT: string = __KELVANE_USB_DEVICE_DETECT__
export const WORKSPACE_SERVICE: string = __KELVANE_WORKSPACE_SERVICE__
export const WORKSPACE_ENVIRONMENT: string = __KELVANE_WORKSPACE_ENVIRONMENT__
/** Hosts that also have Python and its packages, for where the original ones are slow. Empty: there is none. */
export const PYTHON_MIRROR: string = __KELVANE_PYTHON_MIRROR__
export const PYTHON_PACKAGES_MIRROR: string = __KELVANE_PYTHON_PACKAGES_MIRROR__
/** A host that answers "/generate_204" wherever the whole internet is within reach. */
export const CONNECTIVITY_CHECK: string = __KELVANE_CONNECTIVITY_CHECK__
/** Product analytics. Without a key nothing is sent. */
export const POSTHOG_API_KEY: string = __KELVANE_POSTHOG_API_KEY__
export const POSTHOG_HOST: string = __KELVANE_POSTHOG_HOST__
/** The product's own web site. */
export const SITE_URL: string = __KELVANE_SITE_URL__
/** Where users write to. */
export const SUPPORT_EMAIL: string = __KELVANE_SUPPORT_EMAIL__
/** Where the Help menu leads. */
export const DOCUMENTATION_URL: string = __KELVANE_DOCUMENTATION_URL__
export const ISSUES_URL: string = __KELVANE_ISSUES_URL__
export const RUNTIME_DOCUMENTATION_URL: string = __KELVANE_RUNTIME_DOCUMENTATION_URL__
export const SKILL_REGISTRY_URL: string = __KELVANE_SKILL_REGISTRY_URL__
/** The model providers' interfaces and, at the end, their pages for users. */
export const ANTHROPIC_URL: string = __KELVANE_ANTHROPIC_URL__
export const OPENAI_URL: string = __KELVANE_OPENAI_URL__
export const GOOGLE_URL: string = __KELVANE_GOOGLE_URL__
export const OPENROUTER_URL: string = __KELVANE_OPENROUTER_URL__
export const ARK_URL: string = __KELVANE_ARK_URL__
export const MOONSHOT_URL: string = __KELVANE_MOONSHOT_URL__
export const SILICONFLOW_URL: string = __KELVANE_SILICONFLOW_URL__
export const MINIMAX_URL: string = __KELVANE_MINIMAX_URL__
export const MINIMAX_CN_URL: string = __KELVANE_MINIMAX_CN_URL__
export const MODELSTUDIO_URL: string = __KELVANE_MODELSTUDIO_URL__
export const KIMI_URL: string = __KELVANE_KIMI_URL__
export const OPENAI_PLATFORM_URL: string = __KELVANE_OPENAI_PLATFORM_URL__
export const GOOGLE_AI_STUDIO_URL: string = __KELVANE_GOOGLE_AI_STUDIO_URL__
export const MODELSTUDIO_PLATFORM_URL: string = __KELVANE_MODELSTUDIO_PLATFORM_URL__
export const MINIMAX_PLATFORM_URL: string = __KELVANE_MINIMAX_PLATFORM_URL__
export const MINIMAX_CN_PLATFORM_URL: string = __KELVANE_MINIMAX_CN_PLATFORM_URL__
export const ARK_DOCUMENTATION_URL: string = __KELVANE_ARK_DOCUMENTATION_URL__
/** Where users sign in to them. */
export const OPENAI_SIGN_IN_URL: string = __KELVANE_OPENAI_SIGN_IN_URL__
/** Several hosts, with blanks between. */
export const GOOGLE_SIGN_IN: string = __KELVANE_GOOGLE_SIGN_IN__
export const QWEN: string = __KELVANE_QWEN__
/** Under which the providers know the application. */
export const OPENAI_CLIENT_ID: string = __KELVANE_OPENAI_CLIENT_ID__
export const MINIMAX_CLIENT_ID: string = __KELVANE_MINIMAX_CLIENT_ID__
export const QWEN_CLIENT_ID: string = __KELVANE_QWEN_CLIENT_ID__
/** Holds whose an access token is. */
export const OPENAI_CLAIM: string = __KELVANE_OPENAI_CLAIM__
export const NPM_REGISTRY: string = __KELVANE_NPM_REGISTRY__
export const TELEGRAM_URL: string = __KELVANE_TELEGRAM_URL__
export const DISCORD_URL: string = __KELVANE_DISCORD_URL__
/** Each mail provider's hosts for receiving and sending, then pages for its users, with blanks between. */
export const MAIL_PROVIDER_ADDRESSES = {
  gmail: __KELVANE_GMAIL__,
  outlook: __KELVANE_OUTLOOK_MAIL__,
  qq: __KELVANE_QQ_MAIL__,
  '163': __KELVANE_163_MAIL__,
  '126': __KELVANE_126_MAIL__,
}
/** The name of a package. */
export const DINGTALK_PLUGIN: string = __KELVANE_DINGTALK_PLUGIN__
export const WHATSAPP_CLIENT: string = __KELVANE_WHATSAPP_CLIENT__
