import type { English, Translated } from '../translated'

/** How each messaging channel is connected: what to do on its platform, and the fields of its form. */
export const channelForms: Translated<English['channelForms']> = {
  telegram: {
    description: 'Connectez Telegram avec un token de bot fourni par @BotFather',
    fields: {
      botToken: {
        label: 'Token de bot',
        placeholder: '123456789:ABCdef...',
      },
      allowedUsers: {
        label: 'ID des utilisateurs autorisés',
        placeholder: 'ex. 123456789, 987654321',
        description:
          'ID des utilisateurs autorisés à utiliser le bot, séparés par des virgules. Obligatoire pour des raisons de sécurité.',
      },
    },
    instructions: [
      'Ouvrez Telegram et écrivez à @BotFather',
      'Envoyez /newbot et répondez aux questions',
      'Copiez le token du bot et collez-le ci-dessous',
      "Écrivez à @userinfobot pour connaître votre ID d'utilisateur",
      "Collez l'ID d'utilisateur ci-dessous",
    ],
  },
  discord: {
    description: 'Connectez Discord avec un token de bot du Developer Portal',
    fields: {
      token: {
        label: 'Token de bot',
        placeholder: 'Votre token de bot Discord',
      },
      guildId: {
        label: 'ID du serveur',
        placeholder: 'ex., 123456789012345678',
        description:
          "Limite le bot à un serveur précis. Clic droit sur le serveur → Copier l'identifiant du serveur.",
      },
      channelId: {
        label: 'ID du salon (facultatif)',
        placeholder: 'ex., 123456789012345678',
        description:
          "Limite le bot à un salon précis. Clic droit sur le salon → Copier l'identifiant du salon.",
      },
    },
    instructions: [
      'Ouvrez le Developer Portal et créez une application',
      'Ajoutez un bot dans la section "Bot" et copiez son token',
      'Activez "Message Content Intent"',
      'Invitez le bot sur votre serveur depuis la section "OAuth2"',
      'Activez le mode développeur dans les paramètres de Discord',
      "Copiez l'ID du serveur et collez-le ci-dessous",
    ],
  },
  whatsapp: {
    description: 'Connectez WhatsApp en scannant un code QR (sans numéro de téléphone)',
    instructions: [
      'Ouvrez WhatsApp sur votre téléphone',
      'Allez dans Paramètres → Appareils connectés',
      'Choisissez "Connecter un appareil"',
      "Scannez le code QR qui s'affiche ici",
    ],
  },
  dingtalk: {
    description: 'Connectez DingTalk avec le plugin de canal OpenClaw en mode Stream',
    fields: {
      clientId: {
        label: 'Client ID (AppKey)',
        placeholder: 'dingxxxxxx',
      },
      clientSecret: {
        label: 'Client Secret (AppSecret)',
        placeholder: 'Le secret de votre application',
      },
      robotCode: {
        label: 'Robot Code (facultatif)',
        placeholder: 'En général identique au Client ID',
      },
      corpId: {
        label: 'Corp ID (facultatif)',
        placeholder: 'dingxxxxxx',
      },
      agentId: {
        label: 'Agent ID (facultatif)',
        placeholder: '123456789',
      },
    },
    instructions: [
      'Ouvrez la console développeur de DingTalk et créez une application',
      'Ajoutez la fonction de robot et choisissez le mode Stream',
      'Copiez Client ID et Client Secret, puis collez-les ci-dessous',
      "Publiez l'application",
    ],
  },
  signal: {
    description: 'Connectez Signal avec signal-cli',
    fields: {
      phoneNumber: {
        label: 'Numéro de téléphone',
        placeholder: '+1234567890',
      },
    },
    instructions: [
      'Installez signal-cli sur cet ordinateur',
      'Enregistrez-y votre numéro de téléphone ou associez signal-cli à votre téléphone',
      'Saisissez le numéro de téléphone ci-dessous',
    ],
  },
  feishu: {
    description: 'Connectez un bot Feishu/Lark via WebSocket',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'cli_xxxxxx',
      },
      appSecret: {
        label: 'App Secret',
        placeholder: 'Le secret de votre application',
      },
    },
    instructions: [
      'Ouvrez la console développeur et créez une application',
      'Ajoutez la fonction de bot et les autorisations pour les messages',
      'Copiez App ID et App Secret, puis collez-les ci-dessous',
      "Publiez l'application",
    ],
  },
  wecom: {
    description: 'Connectez un bot WeCom via un plugin',
    fields: {
      botId: {
        label: 'Bot ID',
        placeholder: 'ww_xxxxxx',
      },
      secret: {
        label: 'App Secret',
        placeholder: 'Le secret de votre bot WeCom',
      },
    },
    instructions: [
      "Ouvrez la console d'administration WeCom et créez un bot intelligent",
      'Choisissez le mode API avec connexion persistante',
      'Copiez Bot ID et Secret, puis collez-les ci-dessous',
    ],
  },
  imessage: {
    description: 'Connectez iMessage via BlueBubbles (macOS)',
    fields: {
      serverUrl: {
        label: 'URL du serveur',
        placeholder: 'http://192.168.1.100:1234',
      },
      password: {
        label: 'Mot de passe du serveur',
        placeholder: 'Le mot de passe de votre serveur',
      },
    },
    instructions: [
      'Installez le serveur BlueBubbles sur un Mac',
      "Copiez l'adresse du serveur et collez-la ci-dessous",
      'Saisissez le mot de passe du serveur ci-dessous',
    ],
  },
  matrix: {
    description: 'Connectez un compte Matrix',
    fields: {
      homeserver: {
        label: "URL du serveur d'accueil",
        placeholder: 'https://matrix.org',
      },
      accessToken: {
        label: "Token d'accès",
        placeholder: "Votre token d'accès",
      },
    },
    instructions: [
      "Créez un compte pour le bot sur un serveur d'accueil Matrix",
      "Copiez le token d'accès du compte depuis votre client Matrix",
      "Collez l'adresse du serveur d'accueil et le token ci-dessous",
    ],
  },
  line: {
    description: "Connectez LINE via l'API Messaging",
    fields: {
      channelAccessToken: {
        label: "Token d'accès du canal",
        placeholder: "Le token d'accès de votre canal",
      },
      channelSecret: {
        label: 'Secret du canal',
        placeholder: 'Le secret de votre canal',
      },
    },
    instructions: [
      'Ouvrez la console LINE Developers et créez un canal Messaging API',
      "Générez un token d'accès du canal",
      'Copiez le token et le secret du canal, puis collez-les ci-dessous',
    ],
  },
  msteams: {
    description: 'Connectez Microsoft Teams via Bot Framework',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: "L'App ID de votre application Microsoft",
      },
      appPassword: {
        label: 'App Password',
        placeholder: "L'App Password de votre application Microsoft",
      },
    },
    instructions: [
      'Créez un bot dans le portail Azure',
      'Copiez son App ID et créez un secret client',
      'Ajoutez le canal Microsoft Teams au bot',
      "Collez l'App ID et le secret ci-dessous",
    ],
  },
  googlechat: {
    description: 'Connectez Google Chat via un webhook',
    fields: {
      serviceAccountKey: {
        label: 'Chemin du fichier JSON du compte de service',
        placeholder: '/chemin/vers/service-account.json',
      },
    },
    instructions: [
      "Créez un projet dans la console Google Cloud et activez l'API Google Chat",
      'Créez un compte de service et téléchargez sa clé au format JSON',
      "Configurez l'application Chat avec l'adresse de son webhook",
      'Saisissez le chemin du fichier JSON ci-dessous',
    ],
  },
  mattermost: {
    description: "Connectez Mattermost via l'API Bot",
    fields: {
      serverUrl: {
        label: 'URL du serveur',
        placeholder: 'https://your-mattermost.com',
      },
      botToken: {
        label: "Token d'accès du bot",
        placeholder: "Le token d'accès de votre bot",
      },
    },
    instructions: [
      'Créez un compte de bot dans la section "Intégrations" de Mattermost',
      "Copiez son token d'accès",
      "Collez l'adresse du serveur et le token ci-dessous",
    ],
  },
  qqbot: {
    description: 'Connectez un canal QQ Bot (intégré depuis OpenClaw 3.31)',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: "L'App ID de votre bot QQ",
      },
      clientSecret: {
        label: 'Client Secret',
        placeholder: 'Le Client Secret de votre bot QQ',
      },
    },
    instructions: [
      'Ouvrez la plateforme QQ pour développeurs et créez un bot',
      'Copiez son App ID et son App Secret',
      'Collez-les ci-dessous',
    ],
  },
  wechat: {
    description: 'Connectez WeChat en scannant un code QR avec le plugin officiel',
    instructions: [
      'Installez le plugin WeChat officiel',
      'Scannez le code QR avec WeChat sur votre téléphone',
      'Un nouveau chat avec le bot apparaît dans WeChat',
      'Vous pourrez scanner de nouveau plus tard pour connecter un autre compte',
    ],
  },
}
