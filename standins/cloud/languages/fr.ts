import type { CloudTexts } from './texts'

export const fr: CloudTexts = {
  locale: 'fr-FR',
  betweenSentences: ' ',
  quoted: name => `«\u00a0${name}\u00a0»`,
  labelled: (label, text) => `${label}\u00a0: ${text}`,
  speaker: name => `Orateur ${name}`,
  task: (what, who, when) => `${what} (${who}, ${when}).`,
  figure: (what, now, goal) => `${what}\u00a0: ${now}, objectif\u00a0: ${goal}.`,
  tableHeads: { task: ['Quoi', 'Qui', 'Pour quand'], figure: ['Quoi', 'Actuellement', 'Objectif'] },

  summary: {
    title: 'Résumé',
    decision: 'Décisions',
    task: 'À faire',
    risk: 'Risques et problèmes',
    figure: 'Comment on le mesure',
    nothing: "Rien n'a été noté.",
    mindMap: 'Carte mentale',
  },

  asks: {
    headline: /résum\p{L}*|synthèse|aperçu|compar\p{L}*/u,
    decision: /déci[ds]\p{L}*|convenu|conclusions?/u,
    risk: /risques?|problèmes?|obstacles?/u,
    open: /en suspens|non résolu\p{L}*|questions? ouvertes?/u,
    task: /tâches?|à faire|qui fait quoi|responsables?/u,
    next: /prochaines? (étapes?|semaine)|semaine prochaine|et ensuite/u,
    figure: /chiffres?|mesur\p{L}*|combien/u,
    need: /la direction|approuv\p{L}*|approbation/u,
    letter: /(écri|rédige|prépare)\p{L}*.*(mail|lettre|message)/u,
    making:
      /écri\p{L}*|rédige\p{L}*|crée\p{L}*|prépare\p{L}*|conçoi\p{L}*|génère\p{L}*|\b(fais|faire|faites)\b/u,
    report: /rapports?|compte rendu/u,
    slides: /diapos?\p{L}*|présentation/u,
    fromReport: /(à partir|sur la base)[^,.]*rapport/u,
    atOnce: /tout de suite|immédiatement/u,
    daily: /quotidien/u,
    proposal: /proposition/u,
  },
  pages: /diapos?\p{L}*|pages?/u,
  counts: ['trois', 'quatre', 'cinq', 'six', 'sept', 'huit', 'neuf', 'dix'],
  smallWords: `a ai à au aux avec ce cela ces cet cette comment dans de des dit donc du elle elles en entre est et été était eu faut il ils
    je la le les leur lui ma mais me moi mon ne nous on ont ou où par pas plus pour pourquoi quand que quel quelle quelles quels qui quoi
    sa se ses si son sont sur ta te toi ton tu un une va vous y phrase phrases réunion trois`,

  assistant: {
    headline: 'En bref',
    decision: 'Ce qui a été décidé',
    risk: 'Ce qui peut mal tourner',
    open: 'Encore ouvert',
    task: 'Ce qui est à faire',
    next: 'La suite',
    figure: 'Les chiffres',
    need: 'Ce que nous attendons de la direction',
    nothingAbout: names => `Je n'ai rien trouvé à ce sujet dans ${names}.`,
    nothingFound: "Rien n'a été trouvé.",
    page: number => `page ${number}`,
    sources: 'Sources',

    meetings: (count, period) => `${count} ${count === 1 ? 'réunion' : 'réunions'} (${period})`,
    files: count => (count === 1 ? '1 fichier' : `${count} fichiers`),
    noSources: 'ni réunion ni fichier, vous recevrez donc un modèle à remplir',
    noAccess: "Vous n'avez pas accès à l'une des réunions ou à l'un des fichiers de cette question.",
    noText: file => `${file} ne contient aucun texte lisible.`,
    isRecording: meeting => `${meeting} est encore en cours d'enregistrement.`,
    noRecording: meeting => `${meeting} n'a pas d'enregistrement.`,
    notTranscribed: meeting => `${meeting} n'a pas pu être transcrite.`,
    scopeChanged: (before, after) =>
      `Cette conversation porte maintenant sur ${after} réunions au lieu de ${before}. Cela vaut pour les prochaines questions.`,

    answerQuestions: count => (count === 1 ? 'répondre à une question' : `répondre à ${count} questions`),
    writeReport: 'rédiger un rapport',
    makeSlides: 'créer une présentation',
    slides: 'Diapositives',
    reportOutline: 'Plan du rapport',
    slidesOutline: count => `Plan pour ${count} diapositives`,
    slidesReady: 'La présentation est prête',
    emptyOutline: 'Le plan ne contient aucune section.',
    notMentioned: "Il n'en a pas été question.",
    nothingNew: 'Rien de nouveau',
    goal: goal => `Objectif\u00a0: ${goal}`,

    noModel: "Le modèle de langage n'a pas répondu.",
    serviceFailed: 'Le service a échoué. Veuillez réessayer.',
    stopped: 'La tâche a été arrêtée.',
    cannotAnswer: `Je ne peux pas répondre à cette question. Cet assistant fonctionne sur votre propre ordinateur et n'a lu que ce que vous ajoutez.

Cliquez sur **Réunions** ci-dessous, cochez-en une ou deux, puis essayez par exemple\u00a0:

- Qu'est-ce qui a été décidé, et qui fait quoi\u00a0?
- Rédige le rapport hebdomadaire pour la direction.
- Crée six diapositives pour lundi.`,
  },

  letter: {
    subject: 'Objet',
    greeting: 'Bonjour,',
    decided: 'Voici ce que nous avons décidé\u00a0:',
    regards: 'Cordialement',
  },

  templates: {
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
      description: "En bref\u00a0: fait aujourd'hui, ce qui bloque et le plan pour demain",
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
        'Ce qui a été décidé',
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
      description: 'La version courte\u00a0: message clé, avancement, risques, plan',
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
    'product-proposal-8': {
      name: 'Proposition de produit',
      description: 'Du problème à la seule décision que vous demandez',
      sections: [
        'Titre',
        'Le problème, et qui le rencontre',
        'Ce que nous proposons',
        'Ce qui existe déjà',
        'Les chiffres derrière',
        'Ce que nous ne savons pas encore',
        'Plan',
        'Ce que nous demandons',
      ],
      hints: [
        '',
        "Qui a le problème\u00a0? Citez une personne ou une équipe.\nCombien cela leur coûte-t-il chaque semaine\u00a0?\nComment font-ils aujourd'hui\u00a0?",
        "La proposition en une phrase, sans termes techniques.\nQu'est-ce qui change pour la personne de la diapositive 2\u00a0?",
        "Qu'est-ce qui a déjà été essayé, et avec qui\u00a0?\nQu'en ont-ils dit\u00a0?\nQue peut-on réutiliser\u00a0?",
        "Combien cela coûte-t-il jusqu'au premier client\u00a0?\nQu'est-ce que cela rapporte ou économise en un an\u00a0?\nÀ partir de quand est-ce rentable\u00a0?",
        'La seule hypothèse dont tout dépend.\nComment la vérifier en deux semaines.',
        "Premier mois\u00a0: un essai avec une équipe.\nDeuxième mois\u00a0: ce que l'essai nous a appris.\nTroisième mois\u00a0: tout le monde, ou personne.",
        'Une décision, en une phrase.\nQui la prend, et pour quand\u00a0?',
      ],
    },
  },
  hints: {
    headline: "Deux ou trois phrases pour ceux qui ne liront rien d'autre.",
    done: 'Ce qui a été terminé depuis la dernière fois, et ce que cela a changé.',
    decision: "Chaque décision en une phrase, avec le nom de la personne qui l'a prise.",
    risk: 'Ce qui peut mal tourner, à quel point ce serait grave, et qui le surveille.',
    task: 'Ce qui est à faire, par qui et pour quand.',
    next: 'Les trois prochaines choses à faire.',
    open: 'Les questions sans réponse, et qui la cherche.',
    need: 'Ce dont vous avez besoin, de qui et pour quand.',
    figure: 'Les deux ou trois chiffres qui montrent si cela marche, à côté de ceux de la dernière fois.',
  },
}
