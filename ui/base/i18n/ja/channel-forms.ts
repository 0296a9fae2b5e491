import type { English, Translated } from '../translated'

/** How each messaging channel is connected: what to do on its platform, and the fields of its form. */
export const channelForms: Translated<English['channelForms']> = {
  telegram: {
    description: '@BotFather のボットトークンで Telegram に接続します。',
    fields: {
      botToken: {
        label: 'ボットトークン',
        placeholder: '123456789:ABCdef...',
      },
      allowedUsers: {
        label: '許可するユーザー ID',
        placeholder: '例：123456789, 987654321',
        description: 'ボットを使えるユーザーの ID をカンマ区切りで入力します。安全のため必須です。',
      },
    },
    instructions: [
      'Telegram を開き、@BotFather にメッセージを送ります',
      '/newbot を送信し、案内に沿って進めます',
      'ボットトークンをコピーし、下の欄に貼り付けます',
      '@userinfobot にメッセージを送り、自分のユーザー ID を確認します',
      'ユーザー ID を下の欄に貼り付けます',
    ],
  },
  discord: {
    description: 'Developer Portal のボットトークンで Discord に接続します。',
    fields: {
      token: {
        label: 'ボットトークン',
        placeholder: 'Discord のボットトークン',
      },
      guildId: {
        label: 'サーバーID',
        placeholder: '例：123456789012345678',
        description: 'ボットを使うサーバーを限定します。右クリック → サーバーIDをコピー',
      },
      channelId: {
        label: 'チャンネルID (任意)',
        placeholder: '例：123456789012345678',
        description: 'ボットを使うチャンネルを限定します。右クリック → チャンネルIDをコピー',
      },
    },
    instructions: [
      'Developer Portal を開き、新しいアプリケーションを作成します',
      '「Bot」でボットを追加し、トークンをコピーします',
      '「Message Content Intent」をオンにします',
      '「OAuth2」からボットをサーバーに招待します',
      'Discord の設定で開発者モードをオンにします',
      'サーバーIDをコピーし、下の欄に貼り付けます',
    ],
  },
  whatsapp: {
    description: 'QR コードを読み取って WhatsApp に接続します（電話番号は不要）。',
    instructions: [
      'スマートフォンで WhatsApp を開きます',
      '設定を開き、「リンク済みデバイス」を選択します',
      '「デバイスをリンク」を選択します',
      'ここに表示される QR コードを読み取ります',
    ],
  },
  dingtalk: {
    description: 'OpenClaw のプラグインを使い、Stream モードで DingTalk に接続します。',
    fields: {
      clientId: {
        label: 'Client ID (AppKey)',
        placeholder: 'dingxxxxxx',
      },
      clientSecret: {
        label: 'Client Secret (AppSecret)',
        placeholder: 'アプリのシークレット',
      },
      robotCode: {
        label: 'Robot Code（任意）',
        placeholder: '通常は Client ID と同じです',
      },
      corpId: {
        label: 'Corp ID（任意）',
        placeholder: 'dingxxxxxx',
      },
      agentId: {
        label: 'Agent ID（任意）',
        placeholder: '123456789',
      },
    },
    instructions: [
      'DingTalk の開発者コンソールを開き、アプリケーションを作成します',
      'ロボット機能を追加し、Stream モードを選択します',
      'Client ID と Client Secret をコピーし、下の欄に貼り付けます',
      'アプリケーションを公開します',
    ],
  },
  signal: {
    description: 'signal-cli で Signal に接続します。',
    fields: {
      phoneNumber: {
        label: '電話番号',
        placeholder: '+1234567890',
      },
    },
    instructions: [
      'このパソコンに signal-cli をインストールします',
      'signal-cli に電話番号を登録するか、スマートフォンとリンクします',
      '電話番号を下の欄に入力します',
    ],
  },
  feishu: {
    description: 'WebSocket で Feishu/Lark のボットに接続します。',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'cli_xxxxxx',
      },
      appSecret: {
        label: 'App Secret',
        placeholder: 'アプリのシークレット',
      },
    },
    instructions: [
      '開発者コンソールを開き、アプリケーションを作成します',
      'ボット機能とメッセージの権限を追加します',
      'App ID と App Secret をコピーし、下の欄に貼り付けます',
      'アプリケーションを公開します',
    ],
  },
  wecom: {
    description: 'プラグインで WeCom のボットに接続します。',
    fields: {
      botId: {
        label: 'Bot ID',
        placeholder: 'ww_xxxxxx',
      },
      secret: {
        label: 'Secret',
        placeholder: 'WeCom ボットのシークレット',
      },
    },
    instructions: [
      'WeCom の管理コンソールを開き、スマートボットを作成します',
      'API モードで常時接続を選択します',
      'Bot ID と Secret をコピーし、下の欄に貼り付けます',
    ],
  },
  imessage: {
    description: 'BlueBubbles で iMessage に接続します（macOS）。',
    fields: {
      serverUrl: {
        label: 'サーバーの URL',
        placeholder: 'http://192.168.1.100:1234',
      },
      password: {
        label: 'サーバーのパスワード',
        placeholder: 'サーバーのパスワード',
      },
    },
    instructions: [
      'Mac に BlueBubbles サーバーをインストールします',
      'サーバーのアドレスをコピーし、下の欄に貼り付けます',
      'サーバーのパスワードを下の欄に入力します',
    ],
  },
  matrix: {
    description: 'Matrix プロトコルで接続します。',
    fields: {
      homeserver: {
        label: 'ホームサーバーの URL',
        placeholder: 'https://matrix.org',
      },
      accessToken: {
        label: 'アクセストークン',
        placeholder: 'アクセストークン',
      },
    },
    instructions: [
      'Matrix のホームサーバーに、ボット用のアカウントを作成します',
      'Matrix クライアントで、そのアカウントのアクセストークンをコピーします',
      'ホームサーバーのアドレスとトークンを下の欄に貼り付けます',
    ],
  },
  line: {
    description: 'LINE Messaging API に接続します。',
    fields: {
      channelAccessToken: {
        label: 'チャネルアクセストークン',
        placeholder: 'チャネルアクセストークン',
      },
      channelSecret: {
        label: 'チャネルシークレット',
        placeholder: 'チャネルシークレット',
      },
    },
    instructions: [
      'LINE Developers コンソールを開き、Messaging API チャネルを作成します',
      'チャネルアクセストークンを発行します',
      'トークンとチャネルシークレットをコピーし、下の欄に貼り付けます',
    ],
  },
  msteams: {
    description: 'Bot Framework で Microsoft Teams に接続します。',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'Microsoft アプリの ID',
      },
      appPassword: {
        label: 'App Password',
        placeholder: 'Microsoft アプリのパスワード',
      },
    },
    instructions: [
      'Azure portal でボットを作成します',
      'App ID をコピーし、クライアントシークレットを作成します',
      'ボットに Microsoft Teams チャネルを追加します',
      'App ID とシークレットを下の欄に貼り付けます',
    ],
  },
  googlechat: {
    description: 'Webhook で Google Chat に接続します。',
    fields: {
      serviceAccountKey: {
        label: 'サービスアカウント JSON のパス',
        placeholder: '/path/to/service-account.json',
      },
    },
    instructions: [
      'Google Cloud コンソールでプロジェクトを作成し、Google Chat API を有効にします',
      'サービスアカウントを作成し、キーを JSON ファイルでダウンロードします',
      'Chat アプリに Webhook のアドレスを設定します',
      'JSON ファイルのパスを下の欄に入力します',
    ],
  },
  mattermost: {
    description: 'Bot API で Mattermost に接続します。',
    fields: {
      serverUrl: {
        label: 'サーバーの URL',
        placeholder: 'https://your-mattermost.com',
      },
      botToken: {
        label: 'ボットのアクセストークン',
        placeholder: 'ボットのアクセストークン',
      },
    },
    instructions: [
      'Mattermost の「統合機能」でボットアカウントを作成します',
      'アクセストークンをコピーします',
      'サーバーのアドレスとトークンを下の欄に貼り付けます',
    ],
  },
  qqbot: {
    description: 'QQ Bot のチャンネルに接続します（OpenClaw 3.31 以降に内蔵）。',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'QQ Bot の App ID',
      },
      clientSecret: {
        label: 'Client Secret',
        placeholder: 'QQ Bot の Client Secret',
      },
    },
    instructions: [
      'QQ のオープンプラットフォームを開き、ボットを作成します',
      'App ID と App Secret をコピーします',
      'それぞれを下の欄に貼り付けます',
    ],
  },
  wechat: {
    description: 'Tencent の公式プラグインを使い、QR コードで個人の WeChat アカウントに接続します。',
    instructions: [
      'WeChat の公式プラグインをインストールします',
      'スマートフォンの WeChat で QR コードを読み取ります',
      'WeChat に、WeChat ボットとの新しいトークが表示されます',
      '後でもう一度読み取ると、別のアカウントも接続できます',
    ],
  },
}
