import type { English, Translated } from '../translated'

/** Why something has failed. */
export const reasons: Translated<English['reasons']> = {
  invalidJson:
    '{{path}} enthält kein gültiges JSON. Korrigiere die Datei in einem Editor und versuche es dann erneut.',
  unreadableFile: '{{path}} kann nicht gelesen werden: {{reason}}',
  readOnlyFile: '{{path}} ist schreibgeschützt, deshalb wurde nichts gespeichert.',
  otherEncoding:
    '{{path}} ist nicht in UTF-8 kodiert. Speichere die Datei in einem Editor als UTF-8 und versuche es dann erneut.',
  openQuote:
    'In {{path}} fehlt ein schließendes Anführungszeichen. Ergänze es in einem Editor und versuche es dann erneut.',
  busyFile: 'Ein anderes Programm schreibt ständig in {{path}}. Schließe es und versuche es dann erneut.',
  diskFull: 'Der Datenträger ist voll. Gib Speicherplatz frei und versuche es dann erneut.',
  secureStorage: 'Der sichere Speicher dieses Computers ist nicht verfügbar',
  offline: 'Das Netzwerk ist nicht erreichbar. Prüfe deine Verbindung.',
  unreachable: '{{host}} ist nicht erreichbar ({{reason}})',
  portTaken: 'Ein anderes Programm belegt den Port {{port}}. Schließe es und versuche es dann erneut.',
  otherUsersGateway: 'Jemand anderes auf diesem Computer betreibt ein Gateway auf Port {{port}}.',
  noRuntime: 'Die Laufzeitumgebung der Agenten ist nicht installiert.',
  gatewayFailed: 'Das Gateway konnte nicht starten. Mehr steht in den Logs in den Einstellungen.',
  signInTimeout: 'Die Anmeldung hat zu lange gedauert. Beginne noch einmal.',
  signInFailed: 'Der Anbieter hat die Anmeldung abgelehnt ({{reason}})',
  keyRequired: 'Gib einen API-Schlüssel ein',
  noProviderThere: 'Unter dieser Adresse antwortet kein Modellanbieter',
  connectionError: 'Die Verbindung ist fehlgeschlagen ({{reason}})',
  noBotToken: 'Gib das Token des Bots ein',
  noAllowedUser: 'Gib mindestens eine Benutzer-ID ein',
  badBotToken: 'Das Token des Bots ist ungültig',
  userToken: 'Dieses Token gehört einer Person, keinem Bot',
  botTaken: 'Ein anderer Agent nutzt diesen Bot schon. Jeder Agent braucht einen eigenen.',
  whatsappLoggedOut: 'WhatsApp hat diesen Computer abgemeldet. Kopple das Handy erneut.',
  whatsappSilent: 'WhatsApp antwortet nicht. Versuche es später erneut.',
  whatsappMissing: 'Diese Version von Kelvane kann sich nicht mit WhatsApp verbinden.',
  registrySilent: 'Der Marktplatz antwortet nicht. Versuche es später erneut.',
  gone: 'Das gibt es nicht mehr. Aktualisiere die Seite.',
}
