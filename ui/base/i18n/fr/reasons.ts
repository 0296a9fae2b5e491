import type { English, Translated } from '../translated'

/** Why something has failed. */
export const reasons: Translated<English['reasons']> = {
  invalidJson: '{{path}} ne contient pas de JSON valide. Corrigez-le dans un éditeur, puis réessayez.',
  unreadableFile: 'Impossible de lire {{path}} : {{reason}}',
  readOnlyFile: "{{path}} est en lecture seule : rien n'a été enregistré.",
  otherEncoding:
    "{{path}} n'est pas encodé en UTF-8. Enregistrez-le en UTF-8 dans un éditeur, puis réessayez.",
  openQuote: "Un guillemet n'est pas fermé dans {{path}}. Fermez-le dans un éditeur, puis réessayez.",
  busyFile: 'Un autre programme écrit sans cesse dans {{path}}. Fermez-le, puis réessayez.',
  secureStorage: "Le stockage sécurisé de cet ordinateur n'est pas disponible",
  offline: 'Le réseau est injoignable. Vérifiez votre connexion.',
  unreachable: '{{host}} est injoignable ({{reason}})',
  portTaken: 'Un autre programme utilise le port {{port}}. Fermez-le, puis réessayez.',
  otherUsersGateway: 'Un autre utilisateur de cet ordinateur exécute un Gateway sur le port {{port}}.',
  noRuntime: "L'environnement d'exécution des agents n'est pas installé.",
  gatewayFailed: "Le Gateway n'a pas pu démarrer. Le journal, dans les paramètres, en dit plus.",
  signInTimeout: 'La connexion a pris trop de temps. Recommencez.',
  signInFailed: 'Le fournisseur a refusé la connexion ({{reason}})',
  keyRequired: 'Saisissez une clé API',
  noProviderThere: 'Aucun fournisseur de modèles ne répond à cette adresse',
  connectionError: 'La connexion a échoué ({{reason}})',
  noBotToken: 'Saisissez le token du bot',
  noAllowedUser: "Saisissez au moins un ID d'utilisateur",
  badBotToken: "Le token du bot n'est pas valide",
  userToken: 'Ce token appartient à une personne, pas à un bot',
  botTaken: 'Un autre agent utilise déjà ce bot. Chaque agent a besoin du sien.',
  whatsappLoggedOut: 'WhatsApp a déconnecté cet ordinateur. Associez à nouveau le téléphone.',
  whatsappSilent: 'WhatsApp ne répond pas. Réessayez plus tard.',
  whatsappMissing: 'Cette version de Kelvane ne peut pas se connecter à WhatsApp.',
  registrySilent: 'La Boutique ne répond pas. Réessayez plus tard.',
  gone: "Cet élément n'existe plus. Actualisez la page.",
}
