import type { English, Translated } from '../../translated'

/** The meeting service's business codes. */
export const httpBizError: Translated<English['httpBizError']> = {
  1001: 'Paramètre non valide',
  1002: 'Erreur interne',
  1004: 'Le serveur est occupé',
  2001: 'Votre session a expiré. Reconnectez-vous.',
  2003: 'Accès non autorisé',
  3001: 'Réunion introuvable',
  4003: "Envoi de l'enregistrement incomplet",
  6001: 'Le résumé de la réunion existe déjà ou est en cours de génération',
  6002: 'Résumé de la réunion introuvable',
  6003: "La transcription n'est pas prête ; impossible de générer le résumé",
  7001: 'Quota de stockage dépassé',
  7103: 'Aucun enregistrement disponible',
  7104: "La réunion n'est pas terminée",
  7105: "La transcription à traduire n'est pas prête",
  7106: 'La transcription est vide ; traduction impossible',
}

/** The codes of the socket that a recording is sent over. */
export const recordWsBizError: Translated<English['recordWsBizError']> = {
  1001: "Paramètre non valide (vérifiez l'action et le format audio)",
  1003: "Le service d'enregistrement est occupé. L'enregistrement reprend dans un instant.",
  1004: 'Le serveur est occupé. Réessayez plus tard.',
  2001: "Token d'appareil non valide. Associez de nouveau l'appareil à votre compte ou actualisez, puis réessayez.",
  2003: "Vous n'avez pas accès à cette réunion.",
  3001: 'Cette réunion ne peut plus être enregistrée. Démarrez-en une nouvelle.',
  3002: "L'opération a échoué (la réunion ne peut peut-être pas être enregistrée en ce moment).",
  4001: "Échec de l'opération d'enregistrement.",
  7001: 'Quota de stockage dépassé. Impossible de créer la réunion.',
}

/** The codes of the socket that live transcription and translation come from. */
export const meetingWsBizError: Translated<English['meetingWsBizError']> = {
  1001: "Paramètre non valide (vérifiez l'action d'abonnement)",
  1002: 'Erreur interne. Réessayez plus tard.',
  1003: "Échec de l'opération. Réessayez.",
  2001: "Échec de l'authentification. Vérifiez vos identifiants ou reconnectez-vous.",
  3001: 'Réunion introuvable',
  4002: 'Échec du traitement audio',
}
