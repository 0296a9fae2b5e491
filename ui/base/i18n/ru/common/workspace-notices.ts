import type { English, Translated } from '../../translated'

/** What the AI workspace itself says about questions, tasks and conversations. */
export const notices: Translated<English['notices']> = {
  analysing: 'Разбираем запрос…',
  runningTasks: 'Выполняем задачи…',
  writingReport: 'Готовим отчёт…',
  makingSlides: 'Готовим слайды…',
  stopWaiting: 'Остановим, как только задача будет создана…',
  stopping: 'Останавливаем задачу. Ждём подтверждения сервиса…',
  stopped: 'Задача остановлена',
  runStopped: 'Задача остановлена',
  stopFailed: 'Не удалось остановить задачу',
  noDevice: 'Чтобы пользоваться помощником, сначала привяжите и выберите устройство',
  otherDevice: 'Сохранённый разговор относится к другому устройству или окружению',
  sendFailed: 'Сбой сети или сервиса. Введённый текст сохранён. Повторите попытку.',
  tasksFailed: 'Не удалось выполнить задачи. Повторите попытку.',
  reportFailed: 'Не удалось подготовить отчёт. Повторите попытку.',
  slidesFailed: 'Не удалось подготовить слайды. Повторите попытку.',
  noPageCount: 'В плане не указано число слайдов. Составьте план заново.',
  reportTemplate: 'Теперь используется шаблон «{{name}}», глав: {{count}}:',
  slidesTemplate: 'Теперь используется шаблон «{{name}}», слайдов: {{count}}',
}
