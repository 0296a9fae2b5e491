import type { English, Translated } from '../../translated'

/** The templates that the AI workspace brings along, by their codes. */
export const builtInTemplates: Translated<English['builtInTemplates']> = {
  'mgmt-weekly': {
    name: 'Rapport hebdomadaire',
    description: 'Avancement, décisions, risques et ce qui est attendu de la direction',
    sections: [
      'La semaine en bref',
      'Avancement',
      'Décisions',
      'Risques et problèmes',
      'À faire',
      'Plan pour la semaine prochaine',
      'Ce que nous attendons de la direction',
    ],
  },
  'project-daily': {
    name: 'Rapport quotidien',
    description: "En bref : fait aujourd'hui, ce qui bloque et le plan pour demain",
    sections: ["Fait aujourd'hui", 'En cours', 'Ce qui bloque', 'Plan pour demain', 'Aide nécessaire'],
  },
  'risk-review': {
    name: 'Revue des risques',
    description: "Les risques, qui s'en occupe et comment",
    sections: [
      'Où nous en sommes',
      'Les risques les plus importants',
      'Réglés',
      'Ce qui est fait, et par qui',
      'Suivi',
    ],
  },
  'mgmt-brief-9': {
    name: 'Synthèse pour la direction',
    description: 'Message clé, avancement, risques et décisions à prendre',
    sections: [
      'Titre',
      'Message clé',
      'Avancement du projet',
      'Ce qui est fait',
      'Les chiffres',
      'Risques',
      'Questions ouvertes',
      'Plan pour la semaine prochaine',
      'Décisions à prendre',
    ],
  },
  'status-update-6': {
    name: 'État du projet',
    description: 'La version courte : message clé, avancement, risques, plan',
    sections: [
      'Titre',
      'Message clé',
      'Avancement cette semaine',
      'Risques et problèmes',
      'Plan pour la semaine prochaine',
      "Où nous avons besoin d'aide",
    ],
  },
  'risk-deepdive-8': {
    name: 'Risques en détail',
    description: "D'abord les risques et les décisions",
    sections: [
      'Titre',
      'Où nous en sommes',
      'Les risques les plus importants',
      'Leur impact en chiffres',
      'Ce qui est fait',
      'Encore ouvert',
      'Décisions à prendre',
      'Sources',
    ],
  },
}
