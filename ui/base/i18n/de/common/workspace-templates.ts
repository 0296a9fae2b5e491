import type { English, Translated } from '../../translated'

/** The templates that the AI workspace brings along, by their codes. */
export const builtInTemplates: Translated<English['builtInTemplates']> = {
  'mgmt-weekly': {
    name: 'Wochenbericht',
    description: 'Fortschritt, Entscheidungen, Risiken und was die Leitung tun soll',
    sections: [
      'Die Woche im Überblick',
      'Fortschritt',
      'Entscheidungen',
      'Risiken und Probleme',
      'Offene Aufgaben',
      'Plan für nächste Woche',
      'Was wir von der Leitung brauchen',
    ],
  },
  'project-daily': {
    name: 'Tagesbericht',
    description: 'Kurz: heute erledigt, was im Weg steht und der Plan für morgen',
    sections: ['Heute erledigt', 'In Arbeit', 'Im Weg', 'Plan für morgen', 'Wo Hilfe nötig ist'],
  },
  'risk-review': {
    name: 'Risikoübersicht',
    description: 'Die Risiken, wer sich darum kümmert und wie',
    sections: [
      'Wo wir stehen',
      'Die wichtigsten Risiken',
      'Erledigt',
      'Was dagegen getan wird und von wem',
      'Wie es weitergeht',
    ],
  },
  'mgmt-brief-9': {
    name: 'Kurzbericht für die Leitung',
    description: 'Kernaussage, Fortschritt, Risiken und nötige Entscheidungen',
    sections: [
      'Titel',
      'Kernaussage',
      'Projektfortschritt',
      'Was fertig ist',
      'Die Zahlen',
      'Risiken',
      'Offene Fragen',
      'Plan für nächste Woche',
      'Nötige Entscheidungen',
    ],
  },
  'status-update-6': {
    name: 'Projektstand',
    description: 'Die Kurzform: Kernaussage, Fortschritt, Risiken, Plan',
    sections: [
      'Titel',
      'Kernaussage',
      'Fortschritt dieser Woche',
      'Risiken und Probleme',
      'Plan für nächste Woche',
      'Wo wir Hilfe brauchen',
    ],
  },
  'risk-deepdive-8': {
    name: 'Risiken im Detail',
    description: 'Risiken und Entscheidungen zuerst',
    sections: [
      'Titel',
      'Wo wir stehen',
      'Die wichtigsten Risiken',
      'Ihre Folgen in Zahlen',
      'Was dagegen getan wird',
      'Noch offen',
      'Nötige Entscheidungen',
      'Quellen',
    ],
  },
}
