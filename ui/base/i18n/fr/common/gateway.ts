import type { English, Translated } from '../../translated'

/** The gateway's notices and the device-pairing banner. */
export const gateway: Translated<English['gateway']> = {
  interrupted: {
    stopped:
      "La réponse est arrêtée : le Gateway est déconnecté ou arrêté. Continuez dès qu'il fonctionne à nouveau.",
    stoppedByUser: 'La réponse est arrêtée : vous avez arrêté le Gateway.',
    failed: 'La réponse est interrompue : le Gateway a rencontré une erreur{{reason}}. Réessayez plus tard.',
    connectionFailed:
      'La réponse est interrompue : la connexion au Gateway a échoué{{reason}}. Réessayez plus tard.',
    restartFailed: "La réponse est interrompue : le Gateway n'a pas pu redémarrer{{reason}}.",
    stopFailed: "La réponse est interrompue : le Gateway n'a pas pu être arrêté{{reason}}.",
    reason: ' ({{reason}})',
  },
  notRunning: "Le Gateway n'est pas actif",
  devicePairing: {
    repairLocalDevice: 'Approuvez à nouveau cet ordinateur pour continuer à autoriser des outils.',
    repairPairedDevice: 'Cet appareil a déjà été appairé. Approuvez-le à nouveau pour continuer.',
    waitingApproval: "OpenClaw attend l'approbation de l'appairage de l'appareil.",
    defaultScopes: 'portées par défaut',
    title: "Approbation d'appairage d'appareil requise",
    pendingCount: ' ({{count}} en attente)',
    deviceInfo: 'Appareil : {{device}} · Autorisations : {{scopes}}',
    approved: "Appairage de l'appareil approuvé",
    approveFailed: "Échec de l'approbation : {{error}}",
    rejected: "Appairage de l'appareil refusé",
    rejectFailed: 'Échec du refus : {{error}}',
    reject: 'Refuser',
    rejecting: 'Refus...',
    approve: 'Approuver',
    approving: 'Approbation...',
  },
  warning: "Le Gateway n'est pas actif.",
  starting: 'Le Gateway démarre...',
  notRunningDesc: 'Démarrez le Gateway pour utiliser cette page.',
}
