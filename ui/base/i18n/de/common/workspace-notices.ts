import type { English, Translated } from '../../translated'

/** What the AI workspace itself says about questions, tasks and conversations. */
export const notices: Translated<English['notices']> = {
  analysing: 'Die Anfrage wird ausgewertet...',
  runningTasks: 'Die Aufgaben laufen...',
  writingReport: 'Der Bericht wird erstellt...',
  makingSlides: 'Die Folien werden erstellt...',
  stopWaiting: 'Wird angehalten, sobald die Aufgabe angelegt ist...',
  stopping: 'Die Aufgabe wird angehalten. Warte auf die Bestätigung des Dienstes...',
  stopped: 'Die Aufgabe wurde angehalten',
  runStopped: 'Die Aufgabe wurde angehalten',
  stopFailed: 'Die Aufgabe konnte nicht angehalten werden',
  noDevice: 'Verbinde und wähle ein Gerät, bevor du den Meeting-Hub nutzt',
  otherDevice: 'Die gespeicherte Unterhaltung gehört zu einem anderen Gerät oder einer anderen Umgebung',
  sendFailed: 'Netzwerk oder Dienst sind gestört. Deine Eingabe ist noch da. Versuche es erneut.',
  tasksFailed: 'Die Aufgaben sind fehlgeschlagen. Versuche es erneut.',
  reportFailed: 'Der Bericht konnte nicht erstellt werden. Versuche es erneut.',
  slidesFailed: 'Die Folien konnten nicht erstellt werden. Versuche es erneut.',
  noPageCount: 'Der Gliederung fehlt die Anzahl der Folien. Erstelle sie neu.',
  reportTemplate_one: 'Die Vorlage ist jetzt „{{name}}“ mit {{count}} Kapitel:',
  reportTemplate: 'Die Vorlage ist jetzt „{{name}}“ mit {{count}} Kapiteln:',
  slidesTemplate_one: 'Die Vorlage ist jetzt „{{name}}“ mit {{count}} Folie',
  slidesTemplate: 'Die Vorlage ist jetzt „{{name}}“ mit {{count}} Folien',
}
