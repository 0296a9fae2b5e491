import type { English, Translated } from '../../translated'

/** The gateway's notices and the device-pairing banner. */
export const gateway: Translated<English['gateway']> = {
  interrupted: {
    stopped:
      'Die Antwort wurde angehalten: Das Gateway ist getrennt oder beendet. Mach weiter, sobald es wieder läuft.',
    stoppedByUser: 'Die Antwort wurde angehalten: Du hast das Gateway beendet.',
    failed:
      'Die Antwort wurde unterbrochen: Im Gateway ist ein Fehler aufgetreten{{reason}}. Versuche es später erneut.',
    connectionFailed:
      'Die Antwort wurde unterbrochen: Die Verbindung zum Gateway ist gestört{{reason}}. Versuche es später erneut.',
    restartFailed: 'Die Antwort wurde unterbrochen: Das Gateway ließ sich nicht neu starten{{reason}}.',
    stopFailed: 'Die Antwort wurde unterbrochen: Das Gateway ließ sich nicht beenden{{reason}}.',
    reason: ' ({{reason}})',
  },
  notRunning: 'Gateway nicht aktiv',
  devicePairing: {
    repairLocalDevice: 'Genehmige diesen Computer erneut, damit Werkzeuge freigegeben werden können.',
    repairPairedDevice: 'Dieses Gerät war schon gekoppelt. Genehmige es erneut, um fortzufahren.',
    waitingApproval: 'Die Gerätekopplung wartet auf deine Genehmigung...',
    defaultScopes: 'Standardberechtigungen',
    title: 'Gerätekopplungs-Genehmigung erforderlich',
    pendingCount: ' ({{count}} ausstehend)',
    deviceInfo: 'Gerät: {{device}} – Angeforderte Bereiche: {{scopes}}',
    approved: 'Gerätekopplung genehmigt',
    approveFailed: 'Die Kopplung konnte nicht genehmigt werden: {{error}}',
    rejected: 'Gerätekopplung abgelehnt',
    rejectFailed: 'Die Kopplung konnte nicht abgelehnt werden: {{error}}',
    reject: 'Ablehnen',
    rejecting: 'Wird abgelehnt...',
    approve: 'Genehmigen',
    approving: 'Wird genehmigt...',
  },
  warning: 'Das Gateway ist nicht aktiv.',
  starting: 'Das Gateway startet...',
  notRunningDesc: 'Starte das Gateway, um diese Seite zu nutzen.',
}
