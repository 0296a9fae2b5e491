/** What the cloud writes in English. */
export const en = {
  locale: 'en-GB',
  betweenSentences: ' ',
  task: (what: string, who: string, when: string) => `${what} (${who}, ${when}).`,
  figure: (what: string, now: string, goal: string) => `${what}: ${now}, goal: ${goal}.`,
  tableHeads: { task: ['What', 'Who', 'By'], figure: ['What', 'Now', 'Goal'] },
  /** A recording's summary and mind map. */
  summary: {
    title: (topic: string) => `Summary: ${topic}`,
    decision: 'Decisions',
    task: 'To-do',
    risk: 'Risks and problems',
    figure: 'How we measure it',
    nothing: 'Nothing was noted down.',
    mindMap: 'Mind map',
  },
}
