import { RUNTIME_DOCUMENTATION_URL } from '#contract/build-settings'
import type { ChannelType } from '#contract/messaging-channels'

interface FormTexts {
  description: string
  docsUrl: string
  fields?: Record<string, { label: string; placeholder: string; description?: string }>
  /** What to do on the channel's platform, step by step. */
  instructions: string[]
}

const docs = (page: string) => `${RUNTIME_DOCUMENTATION_URL}/channels/${page}`

/** How each messaging channel is connected: what to do on its platform, and the fields of its form. */
export const channelForms = {
  telegram: {
    description: 'Connect Telegram with a bot token from @BotFather',
    docsUrl: docs('telegram'),
    fields: {
      botToken: { label: 'Bot Token', placeholder: '123456789:ABCdef...' },
      allowedUsers: {
        label: 'Allowed user IDs',
        placeholder: 'e.g. 123456789, 987654321',
        description: 'Comma-separated list of user IDs allowed to use the bot. Required for security.',
      },
    },
    instructions: [
      'Open Telegram and write to @BotFather.',
      'Send /newbot and follow the questions.',
      'Copy the bot token and paste it below.',
      'Write to @userinfobot to learn your user ID.',
      'Paste the user ID below.',
    ],
  },
  discord: {
    description: 'Connect Discord with a bot token from the Developer Portal',
    docsUrl: docs('discord'),
    fields: {
      token: { label: 'Bot Token', placeholder: 'Your Discord bot token' },
      guildId: {
        label: 'Guild/Server ID',
        placeholder: 'e.g., 123456789012345678',
        description: 'Limit the bot to a specific server. Right-click the server → Copy Server ID.',
      },
      channelId: {
        label: 'Channel ID (optional)',
        placeholder: 'e.g., 123456789012345678',
        description: 'Limit the bot to a specific channel. Right-click the channel → Copy Channel ID.',
      },
    },
    instructions: [
      'Open the Developer Portal and create an application.',
      'Add a bot under “Bot” and copy its token.',
      'Switch on “Message Content Intent”.',
      'Invite the bot to your server under “OAuth2”.',
      'Switch on developer mode in Discord’s settings.',
      'Copy the server ID and paste it below.',
    ],
  },
  whatsapp: {
    description: 'Connect WhatsApp by scanning a QR code (no phone number required)',
    docsUrl: docs('whatsapp'),
    instructions: [
      'Open WhatsApp on your phone.',
      'Open the settings and choose “Linked devices”.',
      'Choose “Link a device”.',
      'Scan the QR code that appears here.',
    ],
  },
  dingtalk: {
    description: 'Connect DingTalk with the OpenClaw channel plugin in Stream mode',
    docsUrl: docs('dingtalk'),
    fields: {
      clientId: { label: 'Client ID (AppKey)', placeholder: 'dingxxxxxx' },
      clientSecret: { label: 'Client Secret (AppSecret)', placeholder: 'Your app secret' },
      robotCode: { label: 'Robot Code (optional)', placeholder: 'Usually the same as Client ID' },
      corpId: { label: 'Corp ID (optional)', placeholder: 'dingxxxxxx' },
      agentId: { label: 'Agent ID (optional)', placeholder: '123456789' },
    },
    instructions: [
      'Open the DingTalk developer console and create an application.',
      'Add the robot ability and choose Stream mode.',
      'Copy Client ID and Client Secret and paste them below.',
      'Publish the application.',
    ],
  },
  signal: {
    description: 'Connect Signal using signal-cli',
    docsUrl: docs('signal'),
    fields: { phoneNumber: { label: 'Phone number', placeholder: '+1234567890' } },
    instructions: [
      'Install signal-cli on this computer.',
      'Register your phone number with it, or link it to your phone.',
      'Enter the phone number below.',
    ],
  },
  feishu: {
    description: 'Connect a Feishu/Lark bot via WebSocket',
    docsUrl: docs('feishu'),
    fields: {
      appId: { label: 'App ID', placeholder: 'cli_xxxxxx' },
      appSecret: { label: 'App Secret', placeholder: 'Your app secret' },
    },
    instructions: [
      'Open the developer console and create an application.',
      'Add the bot ability and the message permissions.',
      'Copy App ID and App Secret and paste them below.',
      'Publish the application.',
    ],
  },
  wecom: {
    description: 'Connect a WeCom bot via plugin',
    docsUrl: docs('wecom'),
    fields: {
      botId: { label: 'Bot ID', placeholder: 'ww_xxxxxx' },
      secret: { label: 'App Secret', placeholder: 'Your WeCom Bot secret' },
    },
    instructions: [
      'Open the WeCom admin console and create an intelligent bot.',
      'Choose the API mode with a long connection.',
      'Copy Bot ID and Secret and paste them below.',
    ],
  },
  imessage: {
    description: 'Connect iMessage via BlueBubbles (macOS)',
    docsUrl: docs('bluebubbles'),
    fields: {
      serverUrl: { label: 'Server URL', placeholder: 'http://192.168.1.100:1234' },
      password: { label: 'Server password', placeholder: 'Your server password' },
    },
    instructions: [
      'Install the BlueBubbles server on a Mac.',
      'Copy the server’s address and paste it below.',
      'Enter the server’s password below.',
    ],
  },
  matrix: {
    description: 'Connect to the Matrix protocol',
    docsUrl: docs('matrix'),
    fields: {
      homeserver: { label: 'Homeserver URL', placeholder: 'https://matrix.org' },
      accessToken: { label: 'Access Token', placeholder: 'Your access token' },
    },
    instructions: [
      'Create an account for the bot on a Matrix homeserver.',
      'Copy the account’s access token from your Matrix client.',
      'Paste the homeserver’s address and the token below.',
    ],
  },
  line: {
    description: 'Connect to the LINE Messaging API',
    docsUrl: docs('line'),
    fields: {
      channelAccessToken: { label: 'Channel Access Token', placeholder: 'Your channel access token' },
      channelSecret: { label: 'Channel Secret', placeholder: 'Your channel secret' },
    },
    instructions: [
      'Open the LINE Developers console and create a Messaging API channel.',
      'Issue a channel access token.',
      'Copy the token and the channel secret and paste them below.',
    ],
  },
  msteams: {
    description: 'Connect Microsoft Teams via Bot Framework',
    docsUrl: docs('msteams'),
    fields: {
      appId: { label: 'App ID', placeholder: 'Your Microsoft app ID' },
      appPassword: { label: 'App Password', placeholder: 'Your Microsoft app password' },
    },
    instructions: [
      'Create a bot in the Azure portal.',
      'Copy its App ID and create a client secret.',
      'Add the Microsoft Teams channel to the bot.',
      'Paste the App ID and the secret below.',
    ],
  },
  googlechat: {
    description: 'Connect Google Chat via webhook',
    docsUrl: docs('googlechat'),
    fields: {
      serviceAccountKey: {
        label: 'Service account JSON path',
        placeholder: '/path/to/service-account.json',
      },
    },
    instructions: [
      'Create a project in the Google Cloud console and switch on the Google Chat API.',
      'Create a service account and download its key as a JSON file.',
      'Set up the Chat app with its webhook address.',
      'Enter the path of the JSON file below.',
    ],
  },
  mattermost: {
    description: 'Connect Mattermost via Bot API',
    docsUrl: docs('mattermost'),
    fields: {
      serverUrl: { label: 'Server URL', placeholder: 'https://your-mattermost.com' },
      botToken: { label: 'Bot Access Token', placeholder: 'Your bot access token' },
    },
    instructions: [
      'Create a bot account under “Integrations” in Mattermost.',
      'Copy its access token.',
      'Paste the server’s address and the token below.',
    ],
  },
  qqbot: {
    description: 'Connect a QQ Bot channel (built in since OpenClaw 3.31)',
    docsUrl: docs('qqbot'),
    fields: {
      appId: { label: 'App ID', placeholder: 'Your QQ Bot App ID' },
      clientSecret: { label: 'Client Secret', placeholder: 'Your QQ Bot Client Secret' },
    },
    instructions: [
      'Open the QQ open platform and create a bot.',
      'Copy its App ID and App Secret.',
      'Paste them below.',
    ],
  },
  /** WeChat accounts are listed, but there is no form to add one. */
  wechat: {
    description: 'Connect WeChat by scanning a QR code with the official plugin',
    docsUrl: docs('wechat'),
    instructions: [
      'Install the official WeChat plugin.',
      'Scan the QR code with WeChat on your phone.',
      'A new chat with the bot appears in WeChat.',
      'You can scan again later to connect another account.',
    ],
  },
} satisfies Record<ChannelType | 'wechat', FormTexts>
