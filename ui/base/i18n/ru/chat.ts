import type { English, Translated } from '../translated'

/** The chat page and its history. */
export const chat: Translated<English['chat']> = {
  gatewayNotRunning: 'Шлюз не запущен',
  gatewayRequired: 'Запустите шлюз, чтобы общаться со своими Agents.',
  welcome: {
    title: 'Чат Pendrix',
    subtitle: 'Чем вам помочь?',
    askQuestions: 'Выполнение задач',
    brainstorming: 'Параллельные Agents',
  },
  thinking: 'Рассуждения',
  processingTools: 'Обработка результатов…',
  restNotShown: 'Остальное не показано. «Копировать» скопирует весь текст.',
  file: 'Файл',
  openFile: 'Открыть файл',
  errors: {
    noResponse:
      'Модель не ответила. Возможно, поставщик недоступен или исчерпана квота API-ключа. Проверьте настройки поставщика.',
    unknown: 'Произошла ошибка',
    notSent: 'Не удалось отправить сообщение',
    givenBack: 'Сообщение «{{words}}» не отправлено. Оно снова в поле ввода своего чата.',
  },
  toolbar: {
    currentAgent: 'Текущий Agent: {{agent}}',
    refresh: 'Обновить чат',
    showThinking: 'Показать рассуждения',
    hideThinking: 'Скрыть рассуждения',
  },
  composer: {
    gatewayStates: {
      stopped: 'остановлен',
      starting: 'запускается',
      reconnecting: 'переподключается',
      error: 'ошибка',
    },
    attachFiles: 'Прикрепить файлы',
    pickAgent: 'Выбрать Agent',
    agentPickerTitle: 'Передать следующее сообщение другому Agent',
    targetChip: '@{{agent}}',
    clearTarget: 'Отменить выбор Agent',
    send: 'Отправить',
    stop: 'Остановить',
    retryFailedAttachments: 'Прикрепить файлы ещё раз',
    gatewayDisconnectedPlaceholder: 'Шлюз не подключён…',
    gatewayStatus: 'Шлюз: {{state}} | порт: {{port}} {{pid}}',
    gatewayConnected: 'подключён',
  },
  historyBuckets: {
    today: 'Сегодня',
    yesterday: 'Вчера',
    withinWeek: 'За неделю',
    withinTwoWeeks: 'За 2 недели',
    withinMonth: 'За месяц',
    older: 'Больше месяца назад',
  },
  taskPanel: {
    emptyBody: 'Когда начнётся работа, Pendrix покажет здесь рассуждения, инструменты и состояния.',
    status: {
      running_one: '{{count}} активный шаг',
      running_few: '{{count}} активных шага',
      running: '{{count}} активных шагов',
    },
  },
}
