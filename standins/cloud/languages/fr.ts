import type { CloudTexts } from './texts'

export const fr: CloudTexts = {
  locale: 'fr-FR',
  betweenSentences: ' ',
  task: (what, who, when) => `${what} (${who}, ${when}).`,
  figure: (what, now, goal) => `${what}\u00a0: ${now}, objectif\u00a0: ${goal}.`,
  tableHeads: { task: ['Quoi', 'Qui', 'Pour quand'], figure: ['Quoi', 'Actuellement', 'Objectif'] },
  summary: {
    title: topic => `Résumé\u00a0: ${topic}`,
    decision: 'Décisions',
    task: 'À faire',
    risk: 'Risques et problèmes',
    figure: 'Comment on le mesure',
    nothing: "Rien n'a été noté.",
    mindMap: 'Carte mentale',
  },
}
