import type { English, Translated } from '../translated'
import { languages } from './languages'
import { meetings } from './meetings'

/** The devices page and the pairing wizard. */
export const devices: Translated<English['common']['devices']> = {
  management: {
    footerPrivacy: 'Datenschutzrichtlinie',
    footerTerms: 'Nutzungsvereinbarung',
    defaultDeviceName: 'Kameragerät',
    snLabel: 'SN',
    modelLabel: 'Modell',
    detailTitle: 'Gerätedetails',
    introLabel: 'Produktübersicht',
    productIntroDesc:
      'Eine intelligente Kamera für Besprechungen und Büro, mit HD-Aufnahme, KI-Funktionen für Besprechungen und Rechteverwaltung direkt auf dem Gerät. Verbindlich sind die technischen Angaben des Herstellers.',
    recordingStorage: 'Aufnahmespeicher',
  },
  bindStatus: {
    unbound: 'Nicht gebunden',
    bound: 'Gebunden',
    others: 'Gerät eines anderen',
  },
  activity: {
    inactive: 'Getrennt',
    active: 'Verbunden',
  },
  myDevices: 'Meine Geräte',
  addDevice: 'Gerät hinzufügen',
  cameraCategory: 'AI Camera',
  deviceCount_one: '{{count}} Gerät',
  deviceCount: '{{count}} Geräte',
  unbind: 'Entkoppeln',
  empty: {
    title: 'Noch kein Gerät gebunden',
    description: 'Schließe deine AI Camera per USB an und binde sie an dein Konto, um die App zu nutzen',
    add: 'Gerät hinzufügen',
  },
  dialog: {
    renameTitle: 'Gerät umbenennen',
    deviceName: 'Gerätename',
    deviceNamePlaceholder: 'z. B. Raum 3',
    nameMaxLength: 'Der Name darf höchstens {{count}} Zeichen haben',
    nameRequired: 'Gib einen Gerätenamen ein',
    unbindTitle: 'Gerät entkoppeln?',
    unbindMessage:
      'Danach kannst du mit diesem Gerät keine Besprechungen mehr aufzeichnen, bis du es wieder mit deinem Konto verbindest.',
    unbindConfirm: 'Entkoppeln',
  },
  toast: {
    renameFailed: 'Das Gerät konnte nicht umbenannt werden, versuche es später erneut',
    unbindFailed: 'Das Gerät konnte nicht entkoppelt werden',
    unbindRecording: 'Das Gerät zeichnet gerade auf. Beende die Aufzeichnung, bevor du es entkoppelst.',
  },
  wizard: {
    stepSearch: 'Gerät suchen',
    stepSelect: 'Gerät wählen',
    stepPair: 'Koppeln',
    stepDone: 'Fertig',
    searchingTitle: 'Geräte werden gesucht...',
    searchingHint: 'Achte darauf, dass deine AI Camera per USB angeschlossen ist',
    searchingStatus: 'Suche läuft...',
    notFoundTitle: 'Kein Gerät gefunden',
    notFoundHint: 'Am USB-Anschluss wurde keine AI Camera erkannt. Das kannst du tun:',
    notFoundTip1: '1. Prüfe, ob die AI Camera per USB am Computer angeschlossen ist',
    notFoundTip2: '2. Probiere einen anderen USB-Anschluss',
    notFoundTip3: '3. Prüfe, ob das USB-Kabel funktioniert',
    research: 'Erneut suchen',
    foundTitle: 'Gefundene Geräte',
    foundHint: 'Wähle, welches der per USB angeschlossenen Geräte du mit deinem Konto verbinden möchtest',
    bind: 'Verbinden',
    boundToOthers: 'Mit anderem Konto verbunden',
    previous: 'Zurück',
    pairingTitle: 'Gerät wird gekoppelt...',
    pairingHint: '{{model}} (SN: {{sn}}) wird gekoppelt und danach mit deinem Konto verbunden',
    pairingStatus: 'Sichere Verbindung wird hergestellt...',
    pairFailedTitle: 'Verbinden fehlgeschlagen',
    pairFailedHint:
      'Das Gerät konnte nicht mit deinem Konto verbunden werden, vielleicht weil die Verbindung abgebrochen oder der Server nicht erreichbar ist',
    pairSuccessTitle: 'Verbinden erfolgreich',
    pairSuccessHint: 'Das Gerät ist jetzt mit deinem Konto verbunden und steht in der Geräteliste',
    closeNow: 'Jetzt schließen',
    autoCloseIn: 'Schließt automatisch in {{count}} s',
  },
  ipc: meetings,
  languageParen: languages,
}
