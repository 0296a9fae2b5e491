import type { English, Translated } from '../translated'

/** How each messaging channel is connected: what to do on its platform, and the fields of its form. */
export const channelForms: Translated<English['channelForms']> = {
  telegram: {
    description: 'Verbinde Telegram mit einem Bot-Token von @BotFather',
    fields: {
      botToken: {
        label: 'Bot-Token',
        placeholder: '123456789:ABCdef...',
      },
      allowedUsers: {
        label: 'Erlaubte Benutzer-IDs',
        placeholder: 'z. B. 123456789, 987654321',
        description:
          'Wer den Bot nutzen darf: Benutzer-IDs, durch Kommas getrennt. Aus Sicherheitsgründen nötig.',
      },
    },
    instructions: [
      'Öffne Telegram und schreibe an @BotFather.',
      'Sende /newbot und beantworte die Fragen.',
      'Kopiere das Bot-Token und füge es unten ein.',
      'Schreibe an @userinfobot, um deine Benutzer-ID zu erfahren.',
      'Füge die Benutzer-ID unten ein.',
    ],
  },
  discord: {
    description: 'Verbinde Discord mit einem Bot-Token aus dem Developer Portal',
    fields: {
      token: {
        label: 'Bot-Token',
        placeholder: 'Dein Bot-Token von Discord',
      },
      guildId: {
        label: 'Server-ID',
        placeholder: 'z. B. 123456789012345678',
        description:
          'Beschränkt den Bot auf einen Server. Rechtsklick auf den Server → „Server-ID kopieren“.',
      },
      channelId: {
        label: 'Kanal-ID (optional)',
        placeholder: 'z. B. 123456789012345678',
        description: 'Beschränkt den Bot auf einen Kanal. Rechtsklick auf den Kanal → „Kanal-ID kopieren“.',
      },
    },
    instructions: [
      'Öffne das Developer Portal und lege eine Anwendung an.',
      'Füge unter „Bot“ einen Bot hinzu und kopiere sein Token.',
      'Schalte „Message Content Intent“ ein.',
      'Lade den Bot unter „OAuth2“ auf deinen Server ein.',
      'Schalte in den Einstellungen von Discord den Entwicklermodus ein.',
      'Kopiere die Server-ID und füge sie unten ein.',
    ],
  },
  whatsapp: {
    description: 'Verbinde WhatsApp per QR-Code (ohne Telefonnummer)',
    instructions: [
      'Öffne WhatsApp auf deinem Handy.',
      'Öffne die Einstellungen und wähle „Verknüpfte Geräte“.',
      'Wähle „Gerät hinzufügen“.',
      'Scanne den QR-Code, der hier erscheint.',
    ],
  },
  dingtalk: {
    description: 'Verbinde DingTalk über das OpenClaw-Plugin im Stream-Modus',
    fields: {
      clientId: {
        label: 'Client ID (AppKey)',
        placeholder: 'dingxxxxxx',
      },
      clientSecret: {
        label: 'Client Secret (AppSecret)',
        placeholder: 'Dein App Secret',
      },
      robotCode: {
        label: 'Robot Code (optional)',
        placeholder: 'Meist wie die Client ID',
      },
      corpId: {
        label: 'Corp ID (optional)',
        placeholder: 'dingxxxxxx',
      },
      agentId: {
        label: 'Agent ID (optional)',
        placeholder: '123456789',
      },
    },
    instructions: [
      'Öffne die Entwicklerkonsole von DingTalk und lege eine Anwendung an.',
      'Füge die Roboterfunktion hinzu und wähle den Stream-Modus.',
      'Kopiere Client ID und Client Secret und füge sie unten ein.',
      'Veröffentliche die Anwendung.',
    ],
  },
  signal: {
    description: 'Verbinde Signal über signal-cli',
    fields: {
      phoneNumber: {
        label: 'Telefonnummer',
        placeholder: '+1234567890',
      },
    },
    instructions: [
      'Installiere signal-cli auf diesem Computer.',
      'Registriere damit deine Telefonnummer oder verknüpfe es mit deinem Handy.',
      'Gib unten die Telefonnummer ein.',
    ],
  },
  feishu: {
    description: 'Verbinde einen Feishu/Lark-Bot per WebSocket',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'cli_xxxxxx',
      },
      appSecret: {
        label: 'App Secret',
        placeholder: 'Dein App Secret',
      },
    },
    instructions: [
      'Öffne die Entwicklerkonsole und lege eine Anwendung an.',
      'Füge die Bot-Funktion und die Berechtigungen für Nachrichten hinzu.',
      'Kopiere App ID und App Secret und füge sie unten ein.',
      'Veröffentliche die Anwendung.',
    ],
  },
  wecom: {
    description: 'Verbinde einen WeCom-Bot per Plugin',
    fields: {
      botId: {
        label: 'Bot ID',
        placeholder: 'ww_xxxxxx',
      },
      secret: {
        label: 'App Secret',
        placeholder: 'Das Secret deines WeCom-Bots',
      },
    },
    instructions: [
      'Öffne die Verwaltungskonsole von WeCom und lege einen intelligenten Bot an.',
      'Wähle den API-Modus mit dauerhafter Verbindung.',
      'Kopiere Bot ID und Secret und füge sie unten ein.',
    ],
  },
  imessage: {
    description: 'Verbinde iMessage über BlueBubbles (macOS)',
    fields: {
      serverUrl: {
        label: 'Server-URL',
        placeholder: 'http://192.168.1.100:1234',
      },
      password: {
        label: 'Server-Passwort',
        placeholder: 'Das Passwort deines Servers',
      },
    },
    instructions: [
      'Installiere den BlueBubbles-Server auf einem Mac.',
      'Kopiere die Adresse des Servers und füge sie unten ein.',
      'Gib unten das Passwort des Servers ein.',
    ],
  },
  matrix: {
    description: 'Verbinde ein Konto über das Matrix-Protokoll',
    fields: {
      homeserver: {
        label: 'Homeserver-URL',
        placeholder: 'https://matrix.org',
      },
      accessToken: {
        label: 'Zugriffstoken',
        placeholder: 'Dein Zugriffstoken',
      },
    },
    instructions: [
      'Lege auf einem Matrix-Homeserver ein Konto für den Bot an.',
      'Kopiere das Zugriffstoken des Kontos aus deinem Matrix-Programm.',
      'Füge unten die Adresse des Homeservers und das Token ein.',
    ],
  },
  line: {
    description: 'Verbinde LINE über die Messaging API',
    fields: {
      channelAccessToken: {
        label: 'Channel-Access-Token',
        placeholder: 'Dein Channel-Access-Token',
      },
      channelSecret: {
        label: 'Channel-Secret',
        placeholder: 'Dein Channel-Secret',
      },
    },
    instructions: [
      'Öffne die LINE Developers Console und lege einen Messaging-API-Kanal an.',
      'Stelle ein Channel-Access-Token aus.',
      'Kopiere das Token und das Channel-Secret und füge sie unten ein.',
    ],
  },
  msteams: {
    description: 'Verbinde Microsoft Teams über das Bot Framework',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'Die ID deiner Microsoft-App',
      },
      appPassword: {
        label: 'App-Passwort',
        placeholder: 'Das Passwort deiner Microsoft-App',
      },
    },
    instructions: [
      'Lege im Azure-Portal einen Bot an.',
      'Kopiere seine App ID und erstelle einen geheimen Clientschlüssel.',
      'Füge dem Bot den Kanal „Microsoft Teams“ hinzu.',
      'Füge unten die App ID und den Schlüssel ein.',
    ],
  },
  googlechat: {
    description: 'Verbinde Google Chat per Webhook',
    fields: {
      serviceAccountKey: {
        label: 'Pfad der JSON-Datei des Dienstkontos',
        placeholder: '/path/to/service-account.json',
      },
    },
    instructions: [
      'Lege in der Google Cloud Console ein Projekt an und schalte die Google Chat API ein.',
      'Lege ein Dienstkonto an und lade seinen Schlüssel als JSON-Datei herunter.',
      'Richte die Chat-App mit ihrer Webhook-Adresse ein.',
      'Gib unten den Pfad der JSON-Datei ein.',
    ],
  },
  mattermost: {
    description: 'Verbinde Mattermost über die Bot-API',
    fields: {
      serverUrl: {
        label: 'Server-URL',
        placeholder: 'https://your-mattermost.com',
      },
      botToken: {
        label: 'Zugriffstoken des Bots',
        placeholder: 'Das Zugriffstoken deines Bots',
      },
    },
    instructions: [
      'Lege in Mattermost unter „Integrationen“ ein Bot-Konto an.',
      'Kopiere sein Zugriffstoken.',
      'Füge unten die Adresse des Servers und das Token ein.',
    ],
  },
  qqbot: {
    description: 'Verbinde einen QQ-Bot (ab OpenClaw 3.31 eingebaut)',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'Die App ID deines QQ-Bots',
      },
      clientSecret: {
        label: 'Client Secret',
        placeholder: 'Das Client Secret deines QQ-Bots',
      },
    },
    instructions: [
      'Öffne die QQ Open Platform und lege einen Bot an.',
      'Kopiere seine App ID und sein App Secret.',
      'Füge beides unten ein.',
    ],
  },
  wechat: {
    description: 'Verbinde dein persönliches WeChat-Konto per QR-Code über das offizielle Plugin von Tencent',
    instructions: [
      'Installiere das offizielle WeChat-Plugin.',
      'Scanne den QR-Code mit WeChat auf deinem Handy.',
      'In WeChat erscheint ein neuer Chat mit dem Bot.',
      'Später kannst du erneut scannen, um ein weiteres Konto zu verbinden.',
    ],
  },
}
