import type { CloudTexts } from './texts'

export const de: CloudTexts = {
  locale: 'de-DE',
  betweenSentences: ' ',
  task: (what, who, when) => `${what} (${who}, ${when}).`,
  figure: (what, now, goal) => `${what}: ${now}, Ziel: ${goal}.`,
  tableHeads: { task: ['Was', 'Wer', 'Bis wann'], figure: ['Was', 'Jetzt', 'Ziel'] },
  summary: {
    title: topic => `Zusammenfassung: ${topic}`,
    decision: 'Entscheidungen',
    task: 'To-dos',
    risk: 'Risiken und Probleme',
    figure: 'Woran wir es messen',
    nothing: 'Es wurde nichts notiert.',
    mindMap: 'Mindmap',
  },
}
