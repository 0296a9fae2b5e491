import type { English, Translated } from '../../translated'

/** What the AI workspace itself says about questions, tasks and conversations. */
export const notices: Translated<English['notices']> = {
  analysing: 'Analyse de la demande...',
  runningTasks: 'Exécution des tâches...',
  writingReport: 'Création du rapport...',
  makingSlides: 'Création des diapositives...',
  stopWaiting: 'Arrêt demandé. La tâche est encore en cours de création...',
  stopping: 'Arrêt de la tâche. En attente de la confirmation du service...',
  stopped: 'La tâche est arrêtée',
  runStopped: 'La tâche est arrêtée',
  stopFailed: "La tâche n'a pas pu être arrêtée",
  noDevice: "Associez et choisissez un appareil avant d'utiliser la Base réunions",
  otherDevice: 'La conversation enregistrée appartient à un autre appareil ou environnement',
  sendFailed: 'Le réseau ou le service est en panne. Votre texte est conservé. Réessayez.',
  tasksFailed: 'Les tâches ont échoué. Réessayez.',
  reportFailed: "Le rapport n'a pas pu être créé. Réessayez.",
  slidesFailed: "Les diapositives n'ont pas pu être créées. Réessayez.",
  noPageCount: 'Le nombre de diapositives manque dans le plan. Générez-le à nouveau.',
  reportTemplate_one: 'Le modèle est maintenant "{{name}}", avec {{count}} chapitre :',
  reportTemplate: 'Le modèle est maintenant "{{name}}", avec {{count}} chapitres :',
  slidesTemplate_one: 'Le modèle est maintenant "{{name}}", avec {{count}} diapositive',
  slidesTemplate: 'Le modèle est maintenant "{{name}}", avec {{count}} diapositives',
}
