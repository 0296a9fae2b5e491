import type { English, Translated } from '../../translated'

/** The devices page and the pairing wizard. */
export const devices: Translated<English['devices']> = {
  management: {
    footerPrivacy: 'Politique de confidentialité',
    footerTerms: "Contrat d'utilisation",
    defaultDeviceName: 'Appareil caméra',
    snLabel: 'SN',
    modelLabel: 'Modèle',
    detailTitle: "Détails de l'appareil",
    introLabel: 'Présentation du produit',
    productIntroDesc:
      "Caméra intelligente pour les réunions et le bureau : prise de vue haute définition, fonctions de réunion assistées par IA et gestion des droits au niveau de l'appareil. Pour les caractéristiques et les fonctions exactes, seule la documentation officielle du fabricant fait foi.",
    recordingStorage: "Espace d'enregistrement",
  },
  bindStatus: {
    unbound: 'Non lié',
    bound: 'Lié',
    others: "Appareil d'un autre",
  },
  activity: {
    inactive: 'Déconnecté',
    active: 'Connecté',
  },
  myDevices: 'Mes appareils',
  addDevice: 'Ajouter un appareil',
  cameraCategory: 'AI Camera',
  deviceCount_one: '{{count}} appareil',
  deviceCount: '{{count}} appareils',
  unbind: 'Délier',
  empty: {
    title: 'Aucun appareil associé',
    description:
      "Branchez votre AI Camera en USB et associez-la à votre compte pour commencer à utiliser l'application",
    add: 'Ajouter un appareil',
  },
  dialog: {
    renameTitle: "Renommer l'appareil",
    deviceName: "Nom de l'appareil",
    deviceNamePlaceholder: 'ex. Salle 3',
    nameMaxLength: 'Le nom peut contenir au plus {{count}} caractères',
    nameRequired: "Veuillez saisir un nom d'appareil",
    unbindTitle: 'Confirmer la dissociation ?',
    unbindMessage:
      "Une fois dissocié, cet appareil ne pourra plus enregistrer vos réunions. Pour le réutiliser, vous devrez l'associer de nouveau à votre compte.",
    unbindConfirm: 'Confirmer',
  },
  toast: {
    renameFailed: 'Échec du renommage, veuillez réessayer plus tard',
    unbindFailed: 'Échec de la dissociation',
    unbindRecording:
      "Un enregistrement est en cours sur cet appareil. Terminez-le avant de dissocier l'appareil.",
  },
  wizard: {
    stepSearch: "Rechercher l'appareil",
    stepSelect: "Choisir l'appareil",
    stepPair: 'Associer',
    stepDone: 'Terminé',
    searchingTitle: "Recherche d'appareils...",
    searchingHint: "Recherche d'une AI Camera connectée en USB. Vérifiez que l'appareil est bien branché",
    searchingStatus: 'Recherche en cours...',
    notFoundTitle: 'Aucun appareil trouvé',
    notFoundHint: "Aucune AI Camera connectée en USB n'a été détectée. Essayez ceci :",
    notFoundTip1: "1. Vérifiez que l'AI Camera est branchée à l'ordinateur en USB",
    notFoundTip2: '2. Essayez un autre port USB',
    notFoundTip3: '3. Vérifiez que le câble USB fonctionne',
    research: 'Relancer la recherche',
    foundTitle: 'Appareils trouvés',
    foundHint: 'Les appareils suivants sont connectés en USB. Choisissez celui à associer à votre compte',
    bind: 'Associer',
    boundToOthers: 'Associé à un autre compte',
    previous: 'Retour',
    pairingTitle: 'Association en cours...',
    pairingHint: "Connexion à {{model}} (SN : {{sn}}). L'appareil sera ensuite associé à votre compte",
    pairingStatus: "Établissement d'une connexion sécurisée...",
    pairFailedTitle: "Échec de l'association",
    pairFailedHint:
      "Impossible d'associer l'appareil à votre compte. La connexion a peut-être été interrompue ou le serveur est indisponible",
    pairSuccessTitle: 'Association réussie',
    pairSuccessHint: "L'appareil est associé à votre compte et figure dans la liste des appareils",
    closeNow: 'Fermer maintenant',
    autoCloseIn: 'Fermeture automatique dans {{count}} s',
  },
}
