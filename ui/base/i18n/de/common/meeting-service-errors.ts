import type { English, Translated } from '../../translated'

/** The meeting service's business codes. */
export const httpBizError: Translated<English['httpBizError']> = {
  1001: 'Ungültiger Parameter',
  1002: 'Interner Fehler',
  1004: 'Server ist ausgelastet',
  2001: 'Deine Anmeldung ist nicht mehr gültig. Melde dich erneut an.',
  2003: 'Keine Berechtigung',
  3001: 'Besprechung nicht gefunden',
  4003: 'Die Aufzeichnung ist noch nicht vollständig hochgeladen',
  6001: 'Die Zusammenfassung ist schon da oder wird gerade erstellt',
  6002: 'Keine Zusammenfassung gefunden',
  6003: 'Ohne fertiges Transkript ist keine Zusammenfassung möglich',
  7001: 'Speicherkontingent überschritten',
  7103: 'Keine Aufzeichnung vorhanden',
  7104: 'Die Besprechung ist noch nicht beendet',
  7105: 'Das Transkript für die Übersetzung ist noch nicht fertig',
  7106: 'Das Transkript ist leer, es gibt nichts zu übersetzen',
}

/** The codes of the socket that a recording is sent over. */
export const recordWsBizError: Translated<English['recordWsBizError']> = {
  1001: 'Ungültiger Parameter (Aktion und Audioformat prüfen)',
  1003: 'Der Aufnahmedienst ist ausgelastet. Gleich geht es weiter.',
  1004: 'Server ist ausgelastet. Bitte versuche es später erneut.',
  2001: 'Das Geräte-Token ist ungültig. Binde das Gerät neu an dein Konto oder aktualisiere die Ansicht und versuche es erneut.',
  2003: 'Du hast keinen Zugriff auf diese Besprechung.',
  3001: 'Diese Besprechung kann nicht mehr aufgezeichnet werden. Beginne eine neue.',
  3002: 'Der Vorgang ist fehlgeschlagen (vielleicht ist eine Aufzeichnung gerade nicht möglich).',
  4001: 'Die Aufzeichnung ist fehlgeschlagen.',
  7001: 'Das Speicherkontingent ist überschritten. Es kann keine Besprechung erstellt werden.',
}

/** The codes of the socket that live transcription and translation come from. */
export const meetingWsBizError: Translated<English['meetingWsBizError']> = {
  1001: 'Ungültiger Parameter (Abonnement prüfen)',
  1002: 'Interner Fehler. Versuche es später erneut.',
  1003: 'Der Vorgang ist fehlgeschlagen. Versuche es erneut.',
  2001: 'Authentifizierung fehlgeschlagen. Melde dich erneut an.',
  3001: 'Besprechung nicht gefunden',
  4002: 'Der Ton konnte nicht verarbeitet werden',
}
