import type { CloudTexts } from './texts'

export const ru: CloudTexts = {
  locale: 'ru-RU',
  betweenSentences: ' ',
  task: (what, who, when) => `${what} (${who}, ${when}).`,
  figure: (what, now, goal) => `${what}: ${now}, цель: ${goal}.`,
  tableHeads: { task: ['Что', 'Кто', 'Срок'], figure: ['Что', 'Сейчас', 'Цель'] },
  summary: {
    title: topic => `Итоги встречи: ${topic}`,
    decision: 'Решения',
    task: 'Задачи',
    risk: 'Риски и проблемы',
    figure: 'Как измеряем',
    nothing: 'Ничего не записано.',
    mindMap: 'Ментальная карта',
  },
}
