import type { English, Translated } from '../translated'

/** The agents page. */
export const agents: Translated<English['agents']> = {
  title: 'Agents',
  subtitle:
    'Создавайте Agents со своими каналами, рабочей областью и моделью. Новый Agent может унаследовать настройки основного: файлы с инструкциями и доступ к моделям. Изменить его можно в любой момент прямо в чате.',
  refresh: 'Обновить',
  addAgent: 'Добавить Agent',
  gatewayWarning: 'Шлюз не запущен. Изменения Agents и каналов могут вступить в силу с задержкой.',
  defaultBadge: 'По умолчанию',
  inherited: 'унаследована',
  none: 'нет',
  noModel: 'не настроена',
  modelLine: 'Модель: {{model}}{{suffix}}',
  channelsLine: 'Каналы: {{channels}}',
  deleteAgent: 'Удалить Agent',
  settings: 'Настройки',
  creating: 'Создание…',
  createDialog: {
    title: 'Добавить Agent',
    description:
      'Введите имя нового Agent. Он может унаследовать настройки основного: файлы с инструкциями и доступ к моделям.',
    nameLabel: 'Имя Agent',
    namePlaceholder: 'Помощник по коду',
    inheritWorkspaceLabel: 'Унаследовать рабочую область',
    inheritWorkspaceDescription: 'Скопировать файлы с инструкциями (SOUL.md, AGENTS.md) основного Agent.',
  },
  deleteDialog: {
    title: 'Удалить Agent?',
    message:
      'Удалить "{{name}}"? Вместе с ним будут безвозвратно удалены его рабочая область, среда выполнения и файлы сессий.',
  },
  settingsDialog: {
    title: 'Настройки: {{name}}',
    description: 'Имя Agent и связанные с ним каналы.',
    nameLabel: 'Имя Agent',
    agentIdLabel: 'ID Agent',
    modelLabel: 'Модель',
    modelProviderLabel: 'Провайдер',
    modelProviderEmpty: 'Учётные записи провайдеров не настроены. Добавьте их в Настройки → AI-провайдеры.',
    modelIdPlaceholder: 'model-id',
    modelOverrideLabel: 'Своя модель',
    modelOverridePlaceholder: 'провайдер/модель (например, openrouter/openai/gpt-5.4)',
    saveModelOverride: 'Сохранить модель',
    mainAccount: 'Основная учётная запись',
    channelsTitle: 'Каналы',
    channelsDescription:
      'Этот список можно только просматривать. Учётные записи каналов и привязки настраиваются на странице «Каналы».',
    noChannels: 'У этого Agent пока нет каналов.',
    channelsManagedInChannels:
      'Этот Agent связан с типами каналов. Привязки отдельных учётных записей настраиваются на странице «Каналы».',
  },
  removeChannelDialog: {
    title: 'Удалить канал?',
    message: 'Удалить {{name}}? Текущая конфигурация канала тоже будет удалена.',
  },
  toast: {
    agentCreated: 'Agent создан',
    agentCreateFailed: 'Не удалось создать Agent: {{error}}',
    agentUpdated: 'Agent изменён',
    agentUpdateFailed: 'Не удалось изменить Agent: {{error}}',
    agentDeleted: 'Agent удалён',
    agentDeleteFailed: 'Не удалось удалить Agent: {{error}}',
    agentModelIdRequired: 'Укажите ID модели',
    agentModelUpdateFailed: 'Не удалось изменить модель этого Agent: {{error}}',
    agentModelResetFailed: 'Не удалось сбросить модель этого Agent: {{error}}',
    channelAssignFailed: 'Не удалось привязать канал: {{error}}',
    channelRemoveFailed: 'Не удалось удалить канал: {{error}}',
  },
}
