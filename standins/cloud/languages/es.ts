import type { CloudTexts } from './texts'

export const es: CloudTexts = {
  locale: 'es-ES',
  betweenSentences: ' ',
  task: (what, who, when) => `${what} (${who}, ${when}).`,
  figure: (what, now, goal) => `${what}: ${now}, objetivo: ${goal}.`,
  tableHeads: { task: ['Qué', 'Quién', 'Para cuándo'], figure: ['Qué', 'Ahora', 'Objetivo'] },
  summary: {
    title: topic => `Resumen: ${topic}`,
    decision: 'Decisiones',
    task: 'Tareas pendientes',
    risk: 'Riesgos y problemas',
    figure: 'Cómo lo medimos',
    nothing: 'No se ha anotado nada.',
    mindMap: 'Mapa mental',
  },
}
