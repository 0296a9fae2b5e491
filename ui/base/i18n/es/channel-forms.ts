import type { English, Translated } from '../translated'

/** How each messaging channel is connected: what to do on its platform, and the fields of its form. */
export const channelForms: Translated<English['channelForms']> = {
  telegram: {
    description: 'Conecta Telegram con un token de bot de @BotFather',
    fields: {
      botToken: {
        label: 'Token de bot',
        placeholder: '123456789:ABCdef...',
      },
      allowedUsers: {
        label: 'Usuarios permitidos',
        placeholder: 'ej. 123456789, 987654321',
        description:
          'ID de los usuarios que pueden usar el bot, separados por comas. Es obligatorio por seguridad.',
      },
    },
    instructions: [
      'Abre Telegram y escribe a @BotFather',
      'Envía /newbot y responde a las preguntas',
      'Copia el token del bot y pégalo abajo',
      'Escribe a @userinfobot para conocer tu ID de usuario',
      'Pega el ID de usuario abajo',
    ],
  },
  discord: {
    description: 'Conecta Discord con un token de bot del Developer Portal',
    fields: {
      token: {
        label: 'Token de bot',
        placeholder: 'Tu token de bot de Discord',
      },
      guildId: {
        label: 'ID del servidor',
        placeholder: 'ej. 123456789012345678',
        description: 'Limita el bot a un servidor. Haz clic derecho en el servidor → Copiar ID del servidor.',
      },
      channelId: {
        label: 'ID del canal (opcional)',
        placeholder: 'ej. 123456789012345678',
        description: 'Limita el bot a un canal. Haz clic derecho en el canal → Copiar ID del canal.',
      },
    },
    instructions: [
      'Abre el Developer Portal y crea una aplicación',
      'Añade un bot en "Bot" y copia su token',
      'Activa "Message Content Intent"',
      'Invita al bot a tu servidor desde "OAuth2"',
      'Activa el modo desarrollador en los ajustes de Discord',
      'Copia el ID del servidor y pégalo abajo',
    ],
  },
  whatsapp: {
    description: 'Conecta WhatsApp escaneando un código QR (sin número de teléfono)',
    instructions: [
      'Abre WhatsApp en tu teléfono',
      'Abre los ajustes y elige "Dispositivos vinculados"',
      'Elige "Vincular un dispositivo"',
      'Escanea el código QR que aparece aquí',
    ],
  },
  dingtalk: {
    description: 'Conecta DingTalk con el plugin de canal de OpenClaw en modo Stream',
    fields: {
      clientId: {
        label: 'Client ID (AppKey)',
        placeholder: 'dingxxxxxx',
      },
      clientSecret: {
        label: 'Client Secret (AppSecret)',
        placeholder: 'El App Secret de tu aplicación',
      },
      robotCode: {
        label: 'Robot Code (opcional)',
        placeholder: 'Suele ser igual que el Client ID',
      },
      corpId: {
        label: 'Corp ID (opcional)',
        placeholder: 'dingxxxxxx',
      },
      agentId: {
        label: 'Agent ID (opcional)',
        placeholder: '123456789',
      },
    },
    instructions: [
      'Abre la consola de desarrolladores de DingTalk y crea una aplicación',
      'Añade la función de robot y elige el modo Stream',
      'Copia el Client ID y el Client Secret y pégalos abajo',
      'Publica la aplicación',
    ],
  },
  signal: {
    description: 'Conecta Signal con signal-cli',
    fields: {
      phoneNumber: {
        label: 'Número de teléfono',
        placeholder: '+1234567890',
      },
    },
    instructions: [
      'Instala signal-cli en este equipo',
      'Registra en él tu número de teléfono o vincúlalo a tu teléfono',
      'Escribe abajo el número de teléfono',
    ],
  },
  feishu: {
    description: 'Conecta un bot de Feishu/Lark por WebSocket',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'cli_xxxxxx',
      },
      appSecret: {
        label: 'App Secret',
        placeholder: 'El App Secret de tu aplicación',
      },
    },
    instructions: [
      'Abre la consola de desarrolladores y crea una aplicación',
      'Añade la función de bot y los permisos de mensajes',
      'Copia el App ID y el App Secret y pégalos abajo',
      'Publica la aplicación',
    ],
  },
  wecom: {
    description: 'Conecta un bot de WeCom con un plugin',
    fields: {
      botId: {
        label: 'Bot ID',
        placeholder: 'ww_xxxxxx',
      },
      secret: {
        label: 'App Secret',
        placeholder: 'El Secret de tu bot de WeCom',
      },
    },
    instructions: [
      'Abre la consola de administración de WeCom y crea un bot inteligente',
      'Elige el modo API con conexión persistente',
      'Copia el Bot ID y el Secret y pégalos abajo',
    ],
  },
  imessage: {
    description: 'Conecta iMessage con BlueBubbles (macOS)',
    fields: {
      serverUrl: {
        label: 'URL del servidor',
        placeholder: 'http://192.168.1.100:1234',
      },
      password: {
        label: 'Contraseña del servidor',
        placeholder: 'La contraseña de tu servidor',
      },
    },
    instructions: [
      'Instala el servidor BlueBubbles en un Mac',
      'Copia la dirección del servidor y pégala abajo',
      'Escribe abajo la contraseña del servidor',
    ],
  },
  matrix: {
    description: 'Conéctate con el protocolo Matrix',
    fields: {
      homeserver: {
        label: 'URL del homeserver',
        placeholder: 'https://matrix.org',
      },
      accessToken: {
        label: 'Token de acceso',
        placeholder: 'Tu token de acceso',
      },
    },
    instructions: [
      'Crea una cuenta para el bot en un homeserver de Matrix',
      'Copia el token de acceso de la cuenta desde tu cliente de Matrix',
      'Pega abajo la dirección del homeserver y el token',
    ],
  },
  line: {
    description: 'Conéctate con la Messaging API de LINE',
    fields: {
      channelAccessToken: {
        label: 'Token de acceso del canal',
        placeholder: 'El token de acceso de tu canal',
      },
      channelSecret: {
        label: 'Secreto del canal',
        placeholder: 'El secreto de tu canal',
      },
    },
    instructions: [
      'Abre la consola LINE Developers y crea un canal de Messaging API',
      'Genera un token de acceso del canal',
      'Copia el token y el secreto del canal y pégalos abajo',
    ],
  },
  msteams: {
    description: 'Conecta Microsoft Teams con Bot Framework',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'El App ID de tu aplicación de Microsoft',
      },
      appPassword: {
        label: 'App Password',
        placeholder: 'La contraseña de tu aplicación de Microsoft',
      },
    },
    instructions: [
      'Crea un bot en el portal de Azure',
      'Copia su App ID y crea un secreto de cliente',
      'Añade al bot el canal de Microsoft Teams',
      'Pega abajo el App ID y el secreto',
    ],
  },
  googlechat: {
    description: 'Conecta Google Chat con un webhook',
    fields: {
      serviceAccountKey: {
        label: 'Ruta del JSON de la cuenta de servicio',
        placeholder: '/path/to/service-account.json',
      },
    },
    instructions: [
      'Crea un proyecto en la consola de Google Cloud y activa la API de Google Chat',
      'Crea una cuenta de servicio y descarga su clave como archivo JSON',
      'Configura la app de Chat con la dirección de su webhook',
      'Escribe abajo la ruta del archivo JSON',
    ],
  },
  mattermost: {
    description: 'Conecta Mattermost con la API de bots',
    fields: {
      serverUrl: {
        label: 'URL del servidor',
        placeholder: 'https://your-mattermost.com',
      },
      botToken: {
        label: 'Token de acceso del bot',
        placeholder: 'El token de acceso de tu bot',
      },
    },
    instructions: [
      'Crea una cuenta de bot en "Integraciones" de Mattermost',
      'Copia su token de acceso',
      'Pega abajo la dirección del servidor y el token',
    ],
  },
  qqbot: {
    description: 'Conecta un canal de QQ Bot (incluido desde OpenClaw 3.31)',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'El App ID de tu QQ Bot',
      },
      clientSecret: {
        label: 'Client Secret',
        placeholder: 'El Client Secret de tu QQ Bot',
      },
    },
    instructions: [
      'Abre la plataforma abierta de QQ y crea un bot',
      'Copia su App ID y su App Secret',
      'Pégalos abajo',
    ],
  },
  wechat: {
    description:
      'Conecta tu cuenta personal de WeChat escaneando un código QR con el plugin oficial de Tencent',
    instructions: [
      'Instala el plugin oficial de WeChat',
      'Escanea el código QR con WeChat en tu teléfono',
      'Busca en WeChat el nuevo chat "WeChat ClawBot"',
      'Escanea de nuevo más adelante si quieres conectar otra cuenta',
    ],
  },
}
