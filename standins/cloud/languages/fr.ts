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
    opening: news => news,
  },

  asks: {
    headline: /résum\p{L}*|synthèse|aperçu|compar\p{L}*/u,
    decision: /déci[ds]\p{L}*|convenu|conclusions?/u,
    risk: /risques?|problèmes?|obstacles?/u,
    open: /en suspens|non résolu\p{L}*|questions? ouvertes?/u,
    task: /tâches?|\b(dois|doit|doivent|devons|faut)\b.*\bfaire\b|à faire|organiser|\bplan\b|qui fait quoi|responsables?/u,
    next: /organiser|\bplan\b|prochaines? (étapes?|semaine)|semaine prochaine|et ensuite/u,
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
    greeting: /^(bonjour|bonsoir|salut)/u,
    zeroTrust: /zero.?trust|confiance zéro/u,
    dayPlan: /(organis|planifi)\p{L}* .*journée/u,
    priorities: /priorit|prioris/u,
    comparison: /compar|forces et|avantages et/u,
    steps: /découp|décompos|problème complexe/u,
    actionList: /liste d['’]actions/u,
  },
  pages: /diapos?\p{L}*|pages?/u,
  counts: ['trois', 'quatre', 'cinq', 'six', 'sept', 'huit', 'neuf', 'dix'],
  begins: 'commence commencer démarre démarrer démarrage',
  smallWords: `a ai à au aux avec ce cela ces cet cette comment dans de des dit dois doit donc du elle elles en entre est et été était eu faut il ils
    je la le les leur lui ma mais me moi mon ne nous on ont ou où par pas plaît plus pour pourquoi quand que quel quelle quelles quels qui quoi
    sa se ses si son sont sur ta te toi ton tu un une va vous y agissait agit avons parlé phrase phrases réunion trois`,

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

  general: {
    greeting: `Bonjour\u00a0! Posez-moi vos questions, ou cochez une réunion ci-dessous et demandez ce qui y a été décidé.`,
    zeroTrust: `Zero trust signifie qu'**aucune demande n'est jugée fiable à cause de l'endroit d'où elle vient**. Être connecté au réseau du bureau ne prouve rien.

## Les principes

1. **Vérifier à chaque fois.** Qui demande, depuis quel appareil, et cet appareil est-il sûr\u00a0? Un mot de passe le matin ne suffit pas.
2. **Donner le moins possible.** Chacun accède à ce que sa tâche exige, et seulement le temps qu'elle dure.
3. **S'attendre à l'intrusion.** Les réseaux sont découpés en petites parties, pour que personne ne passe de l'une à l'autre.
4. **Surveiller et garder une trace.** Un accès inhabituel se remarque en quelques minutes et peut être retracé plus tard.

## Par où commencer

D'abord un second facteur pour tout le monde, puis la liste de qui peut accéder à quoi. La plupart des entreprises y découvrent des comptes que personne n'utilise depuis des années. Les fermer ne coûte rien.`,
    dayPlan: `Restons simples\u00a0: une journée contient **une grande tâche, deux moyennes** et tout ce qui va vite.

| Quand | Quoi |
|---|---|
| Les 90 premières minutes | La grande tâche, avant d'ouvrir vos e-mails |
| Fin de matinée | Les appels et les réponses que d'autres attendent |
| Après le déjeuner | Les deux tâches moyennes, l'une après l'autre |
| La dernière demi-heure | Les réponses rapides, et la grande tâche de demain notée sur un papier |

Trois questions aident à trouver la grande\u00a0:

- Que va-t-on vous demander cette semaine\u00a0?
- Qu'est-ce qui bloque quelqu'un d'autre tant que vous ne l'avez pas fait\u00a0?
- Qu'avez-vous déjà remis deux fois au lendemain\u00a0?

Si vos tâches viennent de réunions, cochez-les ci-dessous et reposez la question. J'organiserai alors la journée d'après ce que vous y avez promis.`,
    priorities: `Triez deux fois, pas une.

1. **Selon ce qui se passe si vous ne le faites pas.** Rayez tout ce pour quoi la réponse honnête est «\u00a0rien\u00a0».
2. **Selon qui attend.** Une tâche qui retient trois personnes passe avant une tâche qui ne retient que vous.

Rangez le reste dans quatre cases\u00a0:

| | Bientôt | Plus tard |
|---|---|---|
| **Important** | À faire aujourd'hui | À placer un jour précis |
| **Peu important** | À confier, ou à régler en dix minutes | À laisser tomber |

Ensuite, ne regardez que les cinq premières. Une liste plus longue est un procès-verbal, pas un plan.`,
    comparison: `Cette comparaison tranche la plupart des cas\u00a0:

| Question | Approche A | Approche B |
|---|---|---|
| Combien coûte-t-elle le premier mois\u00a0? | | |
| Combien coûte-t-elle la troisième année\u00a0? | | |
| Que se passe-t-il le jour où elle échoue\u00a0? | | |
| Qui doit apprendre quelque chose de nouveau\u00a0? | | |
| Est-il difficile de revenir en arrière\u00a0? | | |

Commencez par la dernière ligne. Si le retour en arrière n'est facile que pour l'une des deux, essayez celle-là pendant deux semaines\u00a0: un essai en dit plus qu'une réunion de plus.

Si les deux existent par écrit, ajoutez-les ci-dessous avec **Fichiers** et reposez la question. Je mettrai alors côte à côte ce que dit chacune.`,
    steps: `Partez de la fin et remontez jusqu'à demain matin.

1. **Décrivez la fin de façon qu'on puisse la voir.** Pas «\u00a0de meilleures livraisons\u00a0», mais «\u00a0aucun camion n'attend plus de 15 minutes\u00a0».
2. **Demandez-vous ce qui doit être vrai juste avant.** Notez deux ou trois conditions.
3. **Posez la même question pour chaque condition**, jusqu'à arriver à quelque chose qu'une personne peut faire en un jour.
4. **Marquez ce que vous ne savez pas.** Ce sont les premières étapes\u00a0: une question coûte une heure, une mauvaise hypothèse un mois.
5. **Donnez un seul nom à chaque étape.** Une étape avec deux noms n'en a aucun.

Le problème a-t-il été abordé en réunion\u00a0? Cochez-la ci-dessous et demandez quelles sont les prochaines étapes.`,
    risk: `Je ne vois pas encore le projet. Ajoutez-le ci-dessous avec **Fichiers**, ou cochez la réunion où il en a été question. Je vous donnerai alors ses risques, avec l'endroit où chacun est mentionné.

Voici les cinq que la plupart des projets oublient\u00a0:

- **Une seule personne sait tout.** Que se passe-t-il si elle est malade deux semaines\u00a0?
- **Une date que d'autres décident.** Fournisseurs, autorisations et jours fériés.
- **Tout commence le même jour.** Laissez une partie comme avant, pour pouvoir revenir en arrière.
- **Personne n'a demandé leur avis à ceux qui vont travailler avec.**
- **Aucun chiffre ne dit si cela marche.** Mesurez une fois avant de commencer.`,
    decision: `Volontiers, mais je dois savoir de quelles réunions il s'agit. Je ne lis pas les anciennes de moi-même.

Cliquez sur **Réunions** ci-dessous, cochez celles de la semaine et reposez la question. Vous aurez chaque décision en une phrase, avec un numéro qui mène au passage de l'enregistrement.`,
    actionList: `Envoyez-moi le texte, ou ajoutez-le comme fichier. De chaque phrase, je ferai une tâche à cocher.`,
  },
}
