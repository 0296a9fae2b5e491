import { RUNTIME_DOCUMENTATION_URL } from '#contract/build-settings'
import type { English, Translated } from '../translated'

const docs = (channel: string) => `${RUNTIME_DOCUMENTATION_URL}/zh-CN/channels/${channel}`

/** How each messaging channel is connected: what to do on its platform, and the fields of its form. */
export const channelForms: Translated<English['channelForms']> = {
  telegram: {
    description: '使用 @BotFather 提供的机器人令牌连接 Telegram',
    fields: {
      botToken: {
        label: '机器人令牌',
        placeholder: '123456789:ABCdef...',
      },
      allowedUsers: {
        label: '允许的用户 ID',
        placeholder: '例如：123456789, 987654321',
        description: '允许使用机器人的用户 ID，用逗号分隔。为保证安全，此项必填。',
      },
    },
    instructions: [
      '打开 Telegram，给 @BotFather 发消息',
      '发送 /newbot，并按提示操作',
      '复制机器人令牌，粘贴到下方',
      '给 @userinfobot 发消息，获取用户 ID',
      '将用户 ID 粘贴到下方',
    ],
  },
  discord: {
    description: '使用 Developer Portal 提供的机器人令牌连接 Discord',
    fields: {
      token: {
        label: '机器人令牌',
        placeholder: '您的 Discord 机器人令牌',
      },
      guildId: {
        label: '服务器 ID',
        placeholder: '例如：123456789012345678',
        description: '机器人仅在该服务器中使用。右键点击服务器 → 复制服务器 ID。',
      },
      channelId: {
        label: '频道 ID（选填）',
        placeholder: '例如：123456789012345678',
        description: '机器人仅在该频道中使用。右键点击频道 → 复制频道 ID。',
      },
    },
    instructions: [
      '打开 Developer Portal，创建应用',
      '在「Bot」中添加机器人，并复制令牌',
      '在「Privileged Gateway Intents」中开启「Message Content Intent」',
      '通过「OAuth2」邀请机器人加入服务器',
      '在 Discord 的设置中开启开发者模式',
      '复制服务器 ID，粘贴到下方',
    ],
  },
  whatsapp: {
    description: '扫描二维码连接 WhatsApp（无需手机号）',
    instructions: [
      '在手机上打开 WhatsApp',
      '打开设置，选择「已关联设备」',
      '选择「关联设备」',
      '扫描此处显示的二维码',
    ],
  },
  dingtalk: {
    description: '通过 OpenClaw 渠道插件连接钉钉（Stream 模式）',
    fields: {
      clientId: {
        label: 'Client ID (AppKey)',
        placeholder: 'dingxxxxxx',
      },
      clientSecret: {
        label: 'Client Secret (AppSecret)',
        placeholder: '请输入 Client Secret',
      },
      robotCode: {
        label: 'Robot Code（选填）',
        placeholder: '通常与 Client ID 相同',
      },
      corpId: {
        label: 'Corp ID（选填）',
        placeholder: 'dingxxxxxx',
      },
      agentId: {
        label: 'Agent ID（选填）',
        placeholder: '123456789',
      },
    },
    instructions: [
      '打开钉钉开发者后台，创建应用',
      '添加机器人能力，选择 Stream 模式',
      '复制 Client ID 和 Client Secret，粘贴到下方',
      '发布应用',
    ],
  },
  signal: {
    description: '通过 signal-cli 连接 Signal',
    fields: {
      phoneNumber: {
        label: '手机号',
        placeholder: '+1234567890',
      },
    },
    docsUrl: docs('signal'),
    instructions: ['在本机安装 signal-cli', '用它注册手机号，或与手机关联', '在下方填写手机号'],
  },
  feishu: {
    description: '通过 OpenClaw 官方插件连接飞书 / Lark 机器人',
    fields: {
      appId: {
        label: '应用 ID (App ID)',
        placeholder: 'cli_xxxxxx',
      },
      appSecret: {
        label: '密钥 (App Secret)',
        placeholder: '请输入 App Secret',
      },
    },
    instructions: [
      '打开飞书开放平台（open.feishu.cn），创建企业自建应用',
      '从应用页面复制 App ID 和 App Secret，填写到下方',
      '确认应用已添加机器人能力',
      '保存后，按网关提示扫码，完成机器人创建',
    ],
  },
  wecom: {
    description: '通过插件连接企业微信机器人',
    fields: {
      botId: {
        label: '机器人 ID (Bot ID)',
        placeholder: 'ww_xxxxxx',
      },
      secret: {
        label: '密钥 (Secret)',
        placeholder: '请输入企业微信机器人的 Secret',
      },
    },
    instructions: [
      '打开企业微信管理后台，创建智能机器人',
      '选择 API 模式，使用长连接',
      '复制 Bot ID（企业 ID 或机器人自身的 ID）和 Secret，粘贴到下方',
    ],
  },
  imessage: {
    description: '通过 BlueBubbles 连接 iMessage（macOS）',
    fields: {
      serverUrl: {
        label: '服务器地址',
        placeholder: 'http://192.168.1.100:1234',
      },
      password: {
        label: '服务器密码',
        placeholder: '请输入服务器密码',
      },
    },
    docsUrl: docs('bluebubbles'),
    instructions: ['在 Mac 上安装 BlueBubbles 服务器', '复制服务器地址，粘贴到下方', '在下方填写服务器密码'],
  },
  matrix: {
    description: '连接 Matrix 协议',
    fields: {
      homeserver: {
        label: '主服务器地址',
        placeholder: 'https://matrix.org',
      },
      accessToken: {
        label: '访问令牌 (Access Token)',
        placeholder: '请输入访问令牌',
      },
    },
    docsUrl: docs('matrix'),
    instructions: [
      '在 Matrix 主服务器上为机器人注册账户',
      '从 Matrix 客户端复制该账户的访问令牌',
      '将主服务器地址和访问令牌粘贴到下方',
    ],
  },
  line: {
    description: '连接 LINE Messaging API',
    fields: {
      channelAccessToken: {
        label: '频道访问令牌 (Channel Access Token)',
        placeholder: '请输入频道访问令牌',
      },
      channelSecret: {
        label: '频道密钥 (Channel Secret)',
        placeholder: '请输入频道密钥',
      },
    },
    instructions: [
      '打开 LINE Developers 控制台，创建 Messaging API 频道',
      '签发频道访问令牌',
      '复制访问令牌和频道密钥，粘贴到下方',
    ],
  },
  msteams: {
    description: '通过 Bot Framework 连接 Microsoft Teams',
    fields: {
      appId: {
        label: '应用 ID (App ID)',
        placeholder: '请输入 Microsoft 应用 ID',
      },
      appPassword: {
        label: '应用密码 (App Password)',
        placeholder: '请输入 Microsoft 应用密码',
      },
    },
    instructions: [
      '在 Azure 门户中创建机器人',
      '复制 App ID，并创建客户端密码',
      '为机器人添加 Microsoft Teams 频道',
      '将 App ID 和客户端密码粘贴到下方',
    ],
  },
  googlechat: {
    description: '通过 Webhook 连接 Google Chat',
    fields: {
      serviceAccountKey: {
        label: '服务账号 JSON 文件路径',
        placeholder: '/path/to/service-account.json',
      },
    },
    instructions: [
      '在 Google Cloud 控制台中创建项目，并启用 Google Chat API',
      '创建服务账号，并下载 JSON 格式的密钥文件',
      '配置 Chat 应用，填写 Webhook 地址',
      '在下方填写 JSON 文件的路径',
    ],
  },
  mattermost: {
    description: '通过 Bot API 连接 Mattermost',
    fields: {
      serverUrl: {
        label: '服务器地址',
        placeholder: 'https://your-mattermost.com',
      },
      botToken: {
        label: '机器人访问令牌',
        placeholder: '请输入机器人访问令牌',
      },
    },
    instructions: [
      '在 Mattermost 的「集成」中创建机器人账户',
      '复制该账户的访问令牌',
      '将服务器地址和访问令牌粘贴到下方',
    ],
  },
  qqbot: {
    description: '连接 QQ 机器人（OpenClaw 3.31 起内置）',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: '请输入 QQ 机器人的 App ID',
      },
      clientSecret: {
        label: 'Client Secret',
        placeholder: '请输入 QQ 机器人的 Client Secret',
      },
    },
    instructions: ['打开 QQ 开放平台，创建机器人', '复制 App ID 和 App Secret', '分别粘贴到下方'],
  },
  wechat: {
    description: '通过腾讯官方插件扫码连接个人微信',
    instructions: [
      '安装微信官方插件',
      '用手机微信扫描二维码',
      '微信中会出现与机器人的新聊天',
      '之后可再次扫码，连接其他账号',
    ],
  },
}
