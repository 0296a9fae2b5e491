import type { English, Translated } from '../translated'

/** The chat page and its history. */
export const chat: Translated<English['chat']> = {
  gatewayNotRunning: 'Gateway nicht aktiv',
  gatewayRequired: 'Starte das Gateway, um mit deinen Agenten zu sprechen.',
  welcome: {
    title: 'Kelvane Chat',
    subtitle: 'Was kann ich für dich tun?',
    askQuestions: 'Aufgaben erledigen',
    brainstorming: 'Mehrere Agenten zugleich',
  },
  thinking: 'Gedankengang',
  processingTools: 'Die Ergebnisse der Werkzeuge werden verarbeitet...',
  restNotShown: 'Der Rest wird nicht angezeigt. Mit „Kopieren“ erhältst du den ganzen Text.',
  file: 'Datei',
  openFile: 'Datei öffnen',
  errors: {
    noResponse:
      'Das Modell hat nicht geantwortet. Vielleicht ist der Anbieter nicht erreichbar oder das Kontingent des API-Schlüssels aufgebraucht. Prüfe die Einstellungen des Anbieters.',
    unknown: 'Es ist ein Fehler aufgetreten',
    notSent: 'Die Nachricht konnte nicht gesendet werden',
    givenBack: 'Die Nachricht „{{words}}“ wurde nicht gesendet. Sie steht wieder im Textfeld ihres Chats.',
  },
  toolbar: {
    currentAgent: 'Aktueller Agent: {{agent}}',
    refresh: 'Chat aktualisieren',
    showThinking: 'Gedankengang anzeigen',
    hideThinking: 'Gedankengang ausblenden',
  },
  composer: {
    gatewayStates: {
      stopped: 'gestoppt',
      starting: 'startet',
      reconnecting: 'verbindet sich neu',
      error: 'gestört',
    },
    attachFiles: 'Dateien anhängen',
    pickAgent: 'Agent wählen',
    agentPickerTitle: 'Nächste Nachricht an einen anderen Agenten senden',
    targetChip: '@{{agent}}',
    clearTarget: 'Auswahl des Agenten aufheben',
    send: 'Senden',
    stop: 'Stoppen',
    retryFailedAttachments: 'Fehlgeschlagene Anhänge erneut versuchen',
    gatewayDisconnectedPlaceholder: 'Gateway nicht verbunden...',
    gatewayStatus: 'Gateway {{state}} | Port: {{port}} {{pid}}',
    gatewayConnected: 'verbunden',
  },
  historyBuckets: {
    today: 'Heute',
    yesterday: 'Gestern',
    withinWeek: 'Letzte 7 Tage',
    withinTwoWeeks: 'Letzte 14 Tage',
    withinMonth: 'Letzte 30 Tage',
    older: 'Älter als 30 Tage',
  },
  taskPanel: {
    emptyBody:
      'Sobald ein Lauf beginnt, zeigt Pendrix hier seinen Gedankengang, seine Werkzeuge und Zustände.',
    status: {
      running_one: '{{count}} aktiver Schritt',
      running: '{{count}} aktive Schritte',
    },
  },
}
