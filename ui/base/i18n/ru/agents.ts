import type { English, Translated } from '../translated'

/** The agents page. */
export const agents: Translated<English['agents']> = {
  title: 'Агенты',
  subtitle:
    'Создавайте агентов со своими каналами, рабочей областью и моделью. Новый агент может унаследовать настройки основного: файлы с инструкциями и доступ к моделям. Изменить его можно в любой момент прямо в чате.',
  refresh: 'Обновить',
  addAgent: 'Добавить агента',
  gatewayWarning: 'Шлюз не запущен. Изменения агентов и каналов могут вступить в силу с задержкой.',
  defaultBadge: 'По умолчанию',
  inherited: 'унаследована',
  none: 'нет',
  noModel: 'не настроена',
  modelLine: 'Модель: {{model}}{{suffix}}',
  channelsLine: 'Каналы: {{channels}}',
  deleteAgent: 'Удалить агента',
  settings: 'Настройки',
  creating: 'Создание…',
  createDialog: {
    title: 'Добавить агента',
    description:
      'Введите имя нового агента. Он может унаследовать настройки основного: файлы с инструкциями и доступ к моделям.',
    nameLabel: 'Имя агента',
    namePlaceholder: 'Помощник по коду',
    inheritWorkspaceLabel: 'Унаследовать рабочую область',
    inheritWorkspaceDescription: 'Скопировать файлы с инструкциями (SOUL.md, AGENTS.md) основного агента.',
  },
  deleteDialog: {
    title: 'Удалить агента?',
    message:
      'Удалить «{{name}}»? Вместе с ним будут безвозвратно удалены его рабочая область, среда выполнения и файлы сессий.',
  },
  settingsDialog: {
    title: 'Настройки: {{name}}',
    description: 'Имя агента и связанные с ним каналы.',
    nameLabel: 'Имя агента',
    agentIdLabel: 'ID агента',
    modelLabel: 'Модель',
    modelProviderLabel: 'Поставщик',
    modelProviderEmpty:
      'Учётные записи поставщиков не настроены. Добавьте их в разделе Настройки → Поставщики AI-моделей.',
    modelIdPlaceholder: 'model-id',
    modelOverrideLabel: 'Своя модель',
    modelOverridePlaceholder: 'поставщик/модель (например, openrouter/openai/gpt-5.4)',
    saveModelOverride: 'Сохранить модель',
    mainAccount: 'Основная учётная запись',
    channelsTitle: 'Каналы',
    channelsDescription:
      'Этот список можно только просматривать. Учётные записи каналов и привязки настраиваются на странице «Каналы».',
    noChannels: 'У этого агента пока нет каналов.',
    channelsManagedInChannels:
      'Этот агент связан с типами каналов. Привязки отдельных учётных записей настраиваются на странице «Каналы».',
  },
  removeChannelDialog: {
    title: 'Удалить канал?',
    message: 'Удалить {{name}}? Текущая конфигурация канала тоже будет удалена.',
  },
  toast: {
    agentCreated: 'Агент создан',
    agentCreateFailed: 'Не удалось создать агента: {{error}}',
    agentUpdated: 'Агент изменён',
    agentUpdateFailed: 'Не удалось изменить агента: {{error}}',
    agentDeleted: 'Агент удалён',
    agentDeleteFailed: 'Не удалось удалить агента: {{error}}',
    agentModelIdRequired: 'Укажите ID модели',
    agentModelUpdateFailed: 'Не удалось изменить модель этого агента: {{error}}',
    agentModelResetFailed: 'Не удалось сбросить модель этого агента: {{error}}',
    channelAssignFailed: 'Не удалось привязать канал: {{error}}',
    channelRemoveFailed: 'Не удалось удалить канал: {{error}}',
  },
}
