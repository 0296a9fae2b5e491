import type { English, Translated } from '../translated'

/** How each messaging channel is connected: what to do on its platform, and the fields of its form. */
export const channelForms: Translated<English['channelForms']> = {
  telegram: {
    description: 'Подключение Telegram по токену бота от @BotFather',
    fields: {
      botToken: {
        label: 'Bot Token',
        placeholder: '123456789:ABCdef...',
      },
      allowedUsers: {
        label: 'ID разрешённых пользователей',
        placeholder: 'напр., 123456789, 987654321',
        description:
          'ID пользователей, которым можно писать боту, через запятую. Это обязательно для безопасности.',
      },
    },
    instructions: [
      'Откройте Telegram и напишите @BotFather.',
      'Отправьте /newbot и ответьте на вопросы.',
      'Скопируйте токен бота и вставьте его ниже.',
      'Напишите @userinfobot, чтобы узнать свой ID пользователя.',
      'Вставьте ID пользователя ниже.',
    ],
  },
  discord: {
    description: 'Подключение Discord по токену бота из Developer Portal',
    fields: {
      token: {
        label: 'Bot Token',
        placeholder: 'Токен вашего бота Discord',
      },
      guildId: {
        label: 'ID сервера',
        placeholder: 'напр., 123456789012345678',
        description:
          'Бот будет работать только на этом сервере. Нажмите правой кнопкой на сервер → «Копировать ID сервера».',
      },
      channelId: {
        label: 'ID канала (необязательно)',
        placeholder: 'напр., 123456789012345678',
        description:
          'Бот будет работать только в этом канале. Нажмите правой кнопкой на канал → «Копировать ID канала».',
      },
    },
    instructions: [
      'Откройте Developer Portal и создайте приложение.',
      'Добавьте бота в разделе «Bot» и скопируйте его токен.',
      'Включите «Message Content Intent».',
      'Пригласите бота на свой сервер в разделе «OAuth2».',
      'Включите режим разработчика в настройках Discord.',
      'Скопируйте ID сервера и вставьте его ниже.',
    ],
  },
  whatsapp: {
    description: 'Подключение WhatsApp по QR-коду (номер телефона не нужен)',
    instructions: [
      'Откройте WhatsApp на телефоне.',
      'Откройте настройки и выберите «Связанные устройства».',
      'Нажмите «Привязка устройства».',
      'Отсканируйте QR-код, который появится здесь.',
    ],
  },
  dingtalk: {
    description: 'Подключение DingTalk через плагин OpenClaw в режиме Stream',
    fields: {
      clientId: {
        label: 'Client ID (AppKey)',
        placeholder: 'dingxxxxxx',
      },
      clientSecret: {
        label: 'Client Secret (AppSecret)',
        placeholder: 'Секрет вашего приложения',
      },
      robotCode: {
        label: 'Robot Code (необязательно)',
        placeholder: 'Обычно совпадает с Client ID',
      },
      corpId: {
        label: 'Corp ID (необязательно)',
        placeholder: 'dingxxxxxx',
      },
      agentId: {
        label: 'Agent ID (необязательно)',
        placeholder: '123456789',
      },
    },
    instructions: [
      'Откройте консоль разработчика DingTalk и создайте приложение.',
      'Добавьте возможность «робот» и выберите режим Stream.',
      'Скопируйте Client ID и Client Secret и вставьте их ниже.',
      'Опубликуйте приложение.',
    ],
  },
  signal: {
    description: 'Подключение Signal через signal-cli',
    fields: {
      phoneNumber: {
        label: 'Номер телефона',
        placeholder: '+1234567890',
      },
    },
    instructions: [
      'Установите signal-cli на этот компьютер.',
      'Зарегистрируйте в нём свой номер или свяжите его с телефоном.',
      'Введите номер телефона ниже.',
    ],
  },
  feishu: {
    description: 'Подключение бота Feishu/Lark через WebSocket',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'cli_xxxxxx',
      },
      appSecret: {
        label: 'App Secret',
        placeholder: 'Секрет вашего приложения',
      },
    },
    instructions: [
      'Откройте консоль разработчика и создайте приложение.',
      'Добавьте возможность «бот» и права на сообщения.',
      'Скопируйте App ID и App Secret и вставьте их ниже.',
      'Опубликуйте приложение.',
    ],
  },
  wecom: {
    description: 'Подключение бота WeCom через плагин',
    fields: {
      botId: {
        label: 'Bot ID',
        placeholder: 'ww_xxxxxx',
      },
      secret: {
        label: 'App Secret',
        placeholder: 'Секрет вашего бота WeCom',
      },
    },
    instructions: [
      'Откройте консоль администратора WeCom и создайте умного бота.',
      'Выберите режим API с постоянным соединением.',
      'Скопируйте Bot ID и Secret и вставьте их ниже.',
    ],
  },
  imessage: {
    description: 'Подключение iMessage через BlueBubbles (macOS)',
    fields: {
      serverUrl: {
        label: 'URL сервера',
        placeholder: 'http://192.168.1.100:1234',
      },
      password: {
        label: 'Пароль сервера',
        placeholder: 'Пароль вашего сервера',
      },
    },
    instructions: [
      'Установите сервер BlueBubbles на Mac.',
      'Скопируйте адрес сервера и вставьте его ниже.',
      'Введите пароль сервера ниже.',
    ],
  },
  matrix: {
    description: 'Подключение к сети Matrix',
    fields: {
      homeserver: {
        label: 'Homeserver URL',
        placeholder: 'https://matrix.org',
      },
      accessToken: {
        label: 'Access Token',
        placeholder: 'Ваш токен доступа',
      },
    },
    instructions: [
      'Создайте учётную запись для бота на сервере Matrix.',
      'Скопируйте её токен доступа из своего клиента Matrix.',
      'Вставьте адрес сервера и токен ниже.',
    ],
  },
  line: {
    description: 'Подключение к LINE Messaging API',
    fields: {
      channelAccessToken: {
        label: 'Channel Access Token',
        placeholder: 'Токен доступа вашего канала',
      },
      channelSecret: {
        label: 'Channel Secret',
        placeholder: 'Секрет вашего канала',
      },
    },
    instructions: [
      'Откройте консоль LINE Developers и создайте канал Messaging API.',
      'Выпустите токен доступа канала.',
      'Скопируйте токен и секрет канала и вставьте их ниже.',
    ],
  },
  msteams: {
    description: 'Подключение Microsoft Teams через Bot Framework',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'ID вашего приложения Microsoft',
      },
      appPassword: {
        label: 'App Password',
        placeholder: 'Пароль вашего приложения Microsoft',
      },
    },
    instructions: [
      'Создайте бота на портале Azure.',
      'Скопируйте его App ID и создайте секрет клиента.',
      'Добавьте боту канал Microsoft Teams.',
      'Вставьте App ID и секрет ниже.',
    ],
  },
  googlechat: {
    description: 'Подключение Google Chat через вебхук',
    fields: {
      serviceAccountKey: {
        label: 'Путь к JSON сервисного аккаунта',
        placeholder: '/path/to/service-account.json',
      },
    },
    instructions: [
      'Создайте проект в консоли Google Cloud и включите Google Chat API.',
      'Создайте сервисный аккаунт и скачайте его ключ в формате JSON.',
      'Настройте приложение Chat с адресом вебхука.',
      'Введите путь к файлу JSON ниже.',
    ],
  },
  mattermost: {
    description: 'Подключение Mattermost через Bot API',
    fields: {
      serverUrl: {
        label: 'URL сервера',
        placeholder: 'https://your-mattermost.com',
      },
      botToken: {
        label: 'Bot Access Token',
        placeholder: 'Токен доступа вашего бота',
      },
    },
    instructions: [
      'Создайте учётную запись бота в разделе «Интеграции» в Mattermost.',
      'Скопируйте её токен доступа.',
      'Вставьте адрес сервера и токен ниже.',
    ],
  },
  qqbot: {
    description: 'Подключение QQ Bot (встроен начиная с OpenClaw 3.31)',
    fields: {
      appId: {
        label: 'App ID',
        placeholder: 'App ID вашего QQ Bot',
      },
      clientSecret: {
        label: 'Client Secret',
        placeholder: 'Client Secret вашего QQ Bot',
      },
    },
    instructions: [
      'Перейдите на открытую платформу QQ и создайте бота.',
      'Скопируйте его App ID и App Secret.',
      'Вставьте их ниже.',
    ],
  },
  wechat: {
    description: 'Подключение WeChat по QR-коду через официальный плагин',
    instructions: [
      'Установите официальный плагин WeChat.',
      'Отсканируйте QR-код в WeChat на телефоне.',
      'В WeChat появится новый чат с ботом.',
      'Позже можно отсканировать код ещё раз и подключить другую учётную запись.',
    ],
  },
}
