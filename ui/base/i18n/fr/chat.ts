import type { English, Translated } from '../translated'

/** The chat page and its history. */
export const chat: Translated<English['chat']> = {
  gatewayNotRunning: "Le Gateway n'est pas actif",
  gatewayRequired: 'Démarrez le Gateway pour parler à vos agents.',
  welcome: {
    title: 'Chat Kelvane',
    subtitle: 'Que puis-je faire pour vous ?',
    askQuestions: 'Traiter des tâches',
    brainstorming: 'Agents en parallèle',
  },
  thinking: 'Raisonnement',
  processingTools: 'Traitement des résultats des outils...',
  restNotShown: 'La suite n’est pas affichée. « Copier » vous donne le texte entier.',
  file: 'Fichier',
  openFile: 'Ouvrir le fichier',
  errors: {
    noResponse:
      "Le modèle n'a pas répondu. Le fournisseur est peut-être indisponible ou le quota de la clé API insuffisant. Vérifiez les paramètres du fournisseur.",
    unknown: "Une erreur s'est produite",
    notSent: "Impossible d'envoyer le message",
    givenBack:
      'Le message « {{words}} » n’a pas été envoyé. Il est de nouveau dans le champ de saisie de sa discussion.',
  },
  toolbar: {
    currentAgent: 'Agent actuel : {{agent}}',
    refresh: 'Actualiser le chat',
    showThinking: 'Afficher le raisonnement',
    hideThinking: 'Masquer le raisonnement',
  },
  composer: {
    gatewayStates: {
      stopped: 'arrêté',
      starting: 'en cours de démarrage',
      reconnecting: 'en cours de reconnexion',
      error: 'en erreur',
    },
    attachFiles: 'Joindre des fichiers',
    pickAgent: 'Choisir un agent',
    agentPickerTitle: 'Envoyer le prochain message à un autre agent',
    targetChip: '@{{agent}}',
    clearTarget: "Retirer l'agent destinataire",
    send: 'Envoyer',
    stop: 'Arrêter',
    retryFailedAttachments: "Réessayer d'ajouter les pièces jointes",
    gatewayDisconnectedPlaceholder: 'Gateway non connecté...',
    gatewayStatus: 'Gateway {{state}} | port : {{port}} {{pid}}',
    gatewayConnected: 'connecté',
  },
  historyBuckets: {
    today: "Aujourd'hui",
    yesterday: 'Hier',
    withinWeek: '7 derniers jours',
    withinTwoWeeks: '14 derniers jours',
    withinMonth: '30 derniers jours',
    older: "Plus d'un mois",
  },
  taskPanel: {
    emptyBody:
      "Dès qu'une exécution commence, Kelvane affiche ici son raisonnement, ses outils et leur état.",
    status: {
      running_one: '{{count}} étape active',
      running: '{{count}} étapes actives',
    },
  },
}
