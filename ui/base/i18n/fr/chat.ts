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
  /** Suggestions in an empty chat. A query is a prompt for the composer. */
  quickActions: {
    heading: '👏 Votre partenaire de travail',
    mail: {
      title: 'Assistant e-mail',
      description: 'Connectez votre messagerie, puis écrivez, lisez, cherchez et rangez vos e-mails',
    },
    content: {
      title: 'Écrire un texte',
      description: 'Des textes pour toutes les plateformes : titres, articles, scripts, en toute liberté',
      query: `Tu conçois et écris des contenus depuis des années. Travaille avec moi à un texte, et ne commence pas à écrire tout de suite.

Cherche d'abord ce qui manque encore :
- Sujet : de quel thème, produit, événement ou avis il s'agit
- Plateforme : où le texte paraîtra, par exemple un réseau social, un blog, une vidéo courte ou un script
- Lecteurs : à qui il s'adresse et ce qui compte le plus pour eux
- But : recommander, vendre, gagner des abonnés, se faire voir, donner une voix à la marque ou annoncer un événement
- Style : professionnel, détendu, incisif, chaleureux ou tout autre ton que tu perçois
- Matière : arguments, mots-clés, exemples, mots à éviter et ce qu'il faut dire de la marque

Pose tes questions en plusieurs fois, deux ou trois à chaque fois. Elles doivent être concrètes et faciles, avec quelques idées au choix. Si je ne te donne qu'un sujet court, propose d'abord quelques pistes au lieu de seulement m'interroger.

Quand tu en sais assez, résume la tâche en quelques phrases et demande-moi si tu peux commencer.

N'écris qu'après mon accord. Sauf avis contraire, donne-moi :
1. Trois à cinq titres de styles différents
2. Un début qui accroche
3. Le texte complet
4. Selon le cas, un appel à l'action, une phrase marquante, un résumé et une question pour les commentaires
5. Si le texte convient à plusieurs plateformes, des propositions pour les autres versions

Tous les styles sont permis. Guide-moi comme dans une conversation entre amis, sans formulaire à remplir.`,
    },
  },
  thinking: 'Raisonnement',
  processingTools: 'Traitement des résultats des outils...',
  showInFolder: 'Afficher dans le dossier',
  closePicture: 'Fermer',
  restNotShown: 'La suite n\'est pas affichée. "Copier" vous donne le texte entier.',
  file: 'Fichier',
  openFile: 'Ouvrir le fichier',
  errors: {
    requestFailed: 'La demande a échoué. Réessayez plus tard.',
    noResponse:
      "Le modèle n'a pas répondu. Le fournisseur est peut-être indisponible ou le quota de la clé API insuffisant. Vérifiez les paramètres du fournisseur.",
    unknown: "Une erreur s'est produite",
    notSent: "Impossible d'envoyer le message",
    givenBack:
      'Le message "{{words}}" n\'a pas été envoyé. Il est de nouveau dans le champ de saisie de son chat.',
    notDeleted: 'Impossible de supprimer le chat : {{reason}}',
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
