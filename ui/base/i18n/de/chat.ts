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
  /** Suggestions in an empty chat. A query is a prompt for the composer. */
  quickActions: {
    heading: '👏 Dein Partner für die Arbeit',
    mail: {
      title: 'Mail-Assistent',
      description: 'Postfach verbinden, dann Mails schreiben, lesen, suchen und aufräumen',
    },
    content: {
      title: 'Texte schreiben',
      description: 'Texte für jede Plattform: Titel, Artikel, Drehbücher, ganz frei',
      query: `Du planst und schreibst seit vielen Jahren Inhalte. Arbeite gemeinsam mit mir an einem Text und fang nicht sofort an zu schreiben.

Finde zuerst heraus, was noch fehlt:
- Thema: um welches Thema, Produkt, Ereignis oder welche Meinung es geht
- Plattform: wo der Text erscheint, etwa in einem sozialen Netzwerk, einem Blog, einem Kurzvideo oder als Drehbuch
- Leser: für wen er ist und was ihnen am wichtigsten ist
- Ziel: empfehlen, verkaufen, Follower gewinnen, gesehen werden, der Marke eine Stimme geben oder etwas ankündigen
- Stil: sachlich, locker, scharf, warm oder jeder andere Ton, den du spürst
- Material: Vorzüge, Stichwörter, Beispiele, Wörter zum Vermeiden und was über die Marke gesagt werden muss

Frag in mehreren Runden mit je zwei oder drei Fragen. Die Fragen sollen konkret und leicht zu beantworten sein, mit ein paar Ideen zur Auswahl. Wenn ich dir nur ein kurzes Thema nenne, schlag zuerst einige Richtungen vor, statt nur zurückzufragen.

Wenn du genug weißt, fass die Aufgabe in wenigen Sätzen zusammen und frag mich, ob du anfangen darfst.

Schreib erst, wenn ich zugestimmt habe. Wenn ich nichts anderes sage, gib mir:
1. Drei bis fünf Titel in verschiedenen Stilen
2. Einen Anfang, der die Leser hineinzieht
3. Den ganzen Text
4. Wo es passt: eine Aufforderung zum Handeln, einen einprägsamen Satz, eine Zusammenfassung und eine Frage für die Kommentare
5. Wenn der Text für mehrere Plattformen taugt, Vorschläge für die anderen Fassungen

Jeder Stil ist recht. Führ mich wie in einem Gespräch unter Freunden und lass mich keine Formulare ausfüllen.`,
    },
  },
  thinking: 'Gedankengang',
  processingTools: 'Die Ergebnisse der Werkzeuge werden verarbeitet...',
  showInFolder: 'Im Ordner anzeigen',
  closePicture: 'Schließen',
  restNotShown: 'Der Rest wird nicht angezeigt. Mit „Kopieren“ erhältst du den ganzen Text.',
  file: 'Datei',
  openFile: 'Datei öffnen',
  errors: {
    requestFailed: 'Die Anfrage ist fehlgeschlagen. Versuche es später erneut.',
    noResponse:
      'Das Modell hat nicht geantwortet. Vielleicht ist der Anbieter nicht erreichbar oder das Kontingent des API-Schlüssels aufgebraucht. Prüfe die Einstellungen des Anbieters.',
    unknown: 'Es ist ein Fehler aufgetreten',
    notSent: 'Die Nachricht konnte nicht gesendet werden',
    givenBack: 'Die Nachricht „{{words}}“ wurde nicht gesendet. Sie steht wieder im Textfeld ihres Chats.',
    notDeleted: 'Der Chat konnte nicht gelöscht werden: {{reason}}',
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
      'Sobald ein Lauf beginnt, zeigt Kelvane hier seinen Gedankengang, seine Werkzeuge und Zustände.',
    status: {
      running_one: '{{count}} aktiver Schritt',
      running: '{{count}} aktive Schritte',
    },
  },
}
