/**
 * Services that are sent the user's keys and tokens. A trial build asks stand-ins in their place:
 * `standins/providers/addresses.ts` names one for each.
 */
export const serviceAddresses = {
  // The model providers' interfaces, without their paths.
  KELVANE_ANTHROPIC_URL: 'https://api.anthropic.com',
  KELVANE_OPENAI_URL: 'https://api.openai.com',
  KELVANE_GOOGLE_URL: 'https://generativelanguage.googleapis.com',
  KELVANE_OPENROUTER_URL: 'https://openrouter.ai',
  KELVANE_ARK_URL: 'https://ark.cn-beijing.volces.com',
  KELVANE_MOONSHOT_URL: 'https://api.moonshot.cn',
  KELVANE_SILICONFLOW_URL: 'https://api.siliconflow.cn',
  KELVANE_MINIMAX_URL: 'https://api.minimax.io',
  KELVANE_MINIMAX_CN_URL: 'https://api.minimaxi.com',
  KELVANE_MODELSTUDIO_URL: 'https://coding.dashscope.aliyuncs.com',
  KELVANE_KIMI_URL: 'https://api.kimi.com',
  // Where users sign in to a provider. Google has its tokens, the user's name and the projects at hosts of their own,
  // Qwen its models.
  KELVANE_OPENAI_SIGN_IN_URL: 'https://auth.openai.com',
  KELVANE_GOOGLE_SIGN_IN:
    'https://accounts.google.com https://oauth2.googleapis.com https://www.googleapis.com https://cloudcode-pa.googleapis.com',
  KELVANE_QWEN: 'https://chat.qwen.ai https://portal.qwen.ai',
  // The messaging platforms' interfaces for bots.
  KELVANE_TELEGRAM_URL: 'https://api.telegram.org',
  KELVANE_DISCORD_URL: 'https://discord.com',
} as const

/**
 * Texts fixed into the build. Each can be set as an environment variable when building;
 * the cloud's default address is the local stand-in, so that a fresh checkout works without any.
 */
export const settings = {
  KELVANE_CLOUD_URL: 'http://cloud.kelvane.test:13220',
  // Where parts of the cloud have a host of their own. Empty: the address above.
  KELVANE_HTTP_PROXY_TARGET: '',
  KELVANE_APP_API_BASE_URL: '',
  KELVANE_APP_HTTPS_URL: '',
  KELVANE_HTTP_API_BASE_URL: '',
  KELVANE_HTTPS_URL: '',
  KELVANE_APP_API_WS_URL: '',
  KELVANE_RUNTIME_PROVISIONING: 'false',
  // "true" adds the agent runtime's own pages: the chat and what belongs to it.
  KELVANE_WORKBENCH: 'false',
  KELVANE_USB_DEVICE_DETECT: 'true',
  // "false" answers the AI workspace's questions with samples, without the cloud.
  KELVANE_WORKSPACE_SERVICE: 'true',
  // "dev" or "prod".
  KELVANE_WORKSPACE_ENVIRONMENT: 'prod',
  // Hosts such as "https://mirror.example" that have copies of Python and of its packages, in the usual folders.
  KELVANE_PYTHON_MIRROR: '',
  KELVANE_PYTHON_PACKAGES_MIRROR: '',
  KELVANE_CONNECTIVITY_CHECK: 'https://www.google.com',
  KELVANE_POSTHOG_API_KEY: '',
  KELVANE_POSTHOG_HOST: 'https://us.i.posthog.com',
  KELVANE_SITE_URL: 'https://kelvane.example',
  KELVANE_SUPPORT_EMAIL: 'help@kelvane.example',
  KELVANE_DOCUMENTATION_URL: 'https://docs.kelvane.example',
  KELVANE_ISSUES_URL: 'https://code.kelvane.example/issues',
  KELVANE_RUNTIME_DOCUMENTATION_URL: 'https://docs.openclaw.ai',
  // The web site of the registry of skills.
  KELVANE_SKILL_REGISTRY_URL: 'https://clawhub.ai',
  ...serviceAddresses,
  // The application's ids at the providers. Without an id users can't sign in there.
  KELVANE_OPENAI_CLIENT_ID: '',
  KELVANE_MINIMAX_CLIENT_ID: '5c3e9b1d-a8f2-4d6c-b07e-e2a41f9c6d38',
  KELVANE_QWEN_CLIENT_ID: '3b9e1c7d5a2f8e06d4c1b9a7e3f5d2c8',
  // The field of OpenAI's access tokens that holds the user's account.
  KELVANE_OPENAI_CLAIM: 'https://api.openai.com/auth',
  // Where packages come from on a computer whose npm names no registry.
  KELVANE_NPM_REGISTRY: '',
  // Mail providers: the hosts for receiving and sending, the web mail, and where users get a code for other programs.
  KELVANE_GMAIL:
    'imap.gmail.com smtp.gmail.com https://mail.google.com https://myaccount.google.com/security',
  KELVANE_OUTLOOK_MAIL:
    'outlook.office365.com smtp.office365.com https://outlook.live.com https://account.microsoft.com/security',
  KELVANE_QQ_MAIL: 'imap.qq.com smtp.qq.com https://mail.qq.com',
  KELVANE_163_MAIL: 'imap.163.com smtp.163.com https://mail.163.com https://help.mail.163.com',
  KELVANE_126_MAIL: 'imap.126.com smtp.126.com https://mail.126.com https://help.mail.163.com',
  // Where the model providers' users get a key or read on.
  KELVANE_OPENAI_PLATFORM_URL: 'https://platform.openai.com',
  KELVANE_GOOGLE_AI_STUDIO_URL: 'https://aistudio.google.com',
  KELVANE_MODELSTUDIO_PLATFORM_URL: 'https://bailian.console.aliyun.com',
  KELVANE_MINIMAX_PLATFORM_URL: 'https://platform.minimax.io',
  KELVANE_MINIMAX_CN_PLATFORM_URL: 'https://platform.minimaxi.com',
  KELVANE_ARK_DOCUMENTATION_URL: 'https://www.volcengine.com',
  // Names the package of DingTalk's plugin, for whoever runs the application from its source.
  KELVANE_DINGTALK_PLUGIN: '',
  // Names the package beside the agent runtime that speaks to WhatsApp: baileys. Without one no phone can be paired.
  KELVANE_WHATSAPP_CLIENT: '',
} as const

/**
 * What an installed application lacks as long as a setting is empty or names an `.example` address. The cloud's hosts may
 * be empty, and DingTalk's plugin comes with the installer.
 */
const lacking: Partial<Record<keyof typeof settings, string>> = {
  KELVANE_POSTHOG_API_KEY: 'nobody learns how the application is used',
  KELVANE_SUPPORT_EMAIL: 'the settings page names an address that nobody reads',
  KELVANE_DOCUMENTATION_URL: '"Documentation" in the Help menu leads nowhere',
  KELVANE_ISSUES_URL: '"Report Issue" in the Help menu leads nowhere',
}
/** The same for the agent runtime's pages. */
const lackingInWorkbench: typeof lacking = {
  KELVANE_OPENAI_CLIENT_ID: 'users can’t sign in at OpenAI, only paste a key',
  KELVANE_NPM_REGISTRY: 'users without npm can’t sign in at Google',
  KELVANE_WHATSAPP_CLIENT: 'WhatsApp can’t be connected',
  KELVANE_SITE_URL: 'model providers are told of a web site that doesn’t exist',
  KELVANE_PYTHON_MIRROR: 'agents may wait long for Python where its own host is slow',
  KELVANE_PYTHON_PACKAGES_MIRROR: 'agents may wait long for Python’s packages where their own host is slow',
}

/** Names each setting without which an installed application lacks something, and what that is. */
export function findGaps(env: Record<string, string | undefined>): string[] {
  const hasWorkbench = env['KELVANE_WORKBENCH'] === 'true'
  return Object.entries({ ...lacking, ...(hasWorkbench && lackingInWorkbench) })
    .filter(([name]) => /^$|\.example\b/.test(env[name] ?? settings[name as keyof typeof settings]))
    .map(([name, lack]) => `${name}: ${lack}`)
}

/** The settings as replacements for `__SETTINGS__.…` in the source. */
export function buildSettings(env: Record<string, string | undefined>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(settings).map(([name, standard]) => [
      `__SETTINGS__.${name}`,
      JSON.stringify(env[name] ?? standard),
    ]),
  )
}
