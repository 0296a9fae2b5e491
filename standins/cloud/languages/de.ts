/*
 * Gives the cloud its German: patterns that recognise what a question asks for, and the words for
 * answers, reports and slides. The patterns take German in; the rest gives it out, as ready texts
 * or through small functions that put names and counts into a sentence. These functions depend on
 * their arguments alone. One key stands for one subject throughout: `risk` is a pattern in `asks`,
 * a heading in `summary` and `assistant`, advice in `hints` and a ready answer in `general`. Each
 * key of `general` has a pattern of the same name in `asks`.
 */
import type { CloudTexts } from './texts'

/**
 * The patterns in `asks` are in small letters and have no `i` flag, so a question must be in small
 * letters before it is tested: `greeting` finds "hallo" but not "Hallo". `\p{L}*` takes in any
 * ending, umlauts too, and needs the `u` flag. One question can fit several patterns: "plan" fits
 * both `task` and `next`. `counts` starts at three, so "sechs" at index 3 means 3 + 3 = 6.
 * `smallWords` holds line breaks and indents, so splitting it at single spaces would leave stray
 * pieces. The long Markdown texts start at the left edge because a template literal keeps every
 * indent.
 */
export const de: CloudTexts = {
  locale: 'de-DE',
  betweenSentences: ' ',
  // German quotation marks open at the foot of the line and close at the top. The ready texts
  // below use the same pair, as in „nichts“.
  quoted: name => `„${name}“`,
  // The colon and the space are set here, so both parts come in bare: "Betreff" and "Docks" give
  // "Betreff: Docks".
  labelled: (label, text) => `${label}: ${text}`,
  // The name goes in as it comes and mustn't hold the word "Sprecher" already: "2" gives "Sprecher
  // 2".
  speaker: name => `Sprecher ${name}`,
  // Adds the full stop itself, so `what` comes without one: "Tor prüfen", "Mira" and "Montag" give
  // "Tor prüfen (Mira, Montag)." The order is that of the heads in `tableHeads.task`.
  task: (what, who, when) => `${what} (${who}, ${when}).`,
  // Follows the order of `tableHeads.figure`: "Wartezeit", "40 Minuten" and "15 Minuten" give
  // "Wartezeit: 40 Minuten, Ziel: 15 Minuten." The values bring their units along, as none is
  // added here.
  figure: (what, now, goal) => `${what}: ${now}, Ziel: ${goal}.`,
  tableHeads: { task: ['Was', 'Wer', 'Bis wann'], figure: ['Was', 'Jetzt', 'Ziel'] },

  summary: {
    title: 'Zusammenfassung',
    decision: 'Entscheidungen',
    task: 'To-dos',
    risk: 'Risiken und Probleme',
    figure: 'Woran wir es messen',
    nothing: 'Es wurde nichts notiert.',
    mindMap: 'Mindmap',
    // German puts no words around the news here: the text comes back unchanged, and an empty one
    // stays empty.
    opening: news => news,
  },

  asks: {
    headline: /\bfass(e|en|t)?\b|zusammen\p{L}*|überblick|vergleich\p{L}*/u,
    decision: /beschl[ou]ss\p{L}*|beschlüss\p{L}*|entsch[ie]+d\p{L}*|vereinbart/u,
    risk: /risik\p{L}*|problem\p{L}*|hindernis\p{L}*|schief ?ge\p{L}*/u,
    open: /noch offen|ungeklärt|offene[nr]? (punkte|fragen)/u,
    task: /aufgaben?|\btun\b|(muss|soll) ich|(müssen|sollen) wir|\bplan(en)?\b|wer (macht|erledigt) was|zuständig|verantwortlich/u,
    next: /\bplan(en)?\b|nächste\p{L}* (schritte?|woche)|als nächstes|wie geht es weiter/u,
    figure: /zahlen|kennzahl\p{L}*|gemessen|messen|wie viele?/u,
    need: /(geschäfts)?leitung|genehmig\p{L}*/u,
    letter: /(schreib|entw[ie]rf|formulier)\p{L}*.*(mail|brief|nachricht)/u,
    making: /schreib\p{L}*|erstell\p{L}*|\bmache?\b|entw[ie]rf\p{L}*|bereite|brauche/u,
    report: /\p{L}*bericht\p{L}*/u,
    slides: /folien?|präsentation/u,
    fromReport: /\b(aus|nach|anhand)\b[^,.]*bericht\p{L}*/u,
    atOnce: /sofort|umgehend/u,
    daily: /tagesbericht|täglich/u,
    proposal: /vorschlag/u,
    greeting: /^(hallo|moin|guten (morgen|tag|abend))/u,
    zeroTrust: /zero.?trust/u,
    dayPlan: /arbeitstag|plan\p{L}* .*heute|heute.* plan/u,
    priorities: /wichtigkeit|priori(tät|sier)/u,
    comparison: /vergleich|stärken|vor- und nachteile/u,
    steps: /zerleg|schwierige[ns] problem/u,
    actionList: /(mach|erstell|schreib)\p{L}* .*aufgabenliste/u,
  },
  pages: /folien?|seiten?/u,
  counts: ['drei', 'vier', 'fünf', 'sechs', 'sieben', 'acht', 'neun', 'zehn'],
  begins: 'anfangen fangen beginnen beginnt start starten startet',
  smallWords: `aber alle als am an auch auf aus bei bis bitte da damit dann das dem den der des die dies diese dieser du ein eine einen
    einer es für gab gibt haben hat ich im in ist kann man mir mit muss müssen nach nicht noch nur oder ob sich sie sind soll sollen um und uns von vor wann
    war waren warum was welche wenn wer werden wie wird wir wo worum wurde wurden zu zum zur besprechung besprochen drei geht gesagt
    gesprochen ging kurz satz sätze sätzen worüber`,

  assistant: {
    headline: 'Kurz gesagt',
    decision: 'Was beschlossen wurde',
    risk: 'Was schiefgehen kann',
    open: 'Noch offen',
    task: 'Was zu tun ist',
    next: 'Wie es weitergeht',
    figure: 'Die Zahlen',
    need: 'Was wir von der Leitung brauchen',
    // The verb goes with "ich", not with the names, so the sentence holds for one name as for
    // several. Several must be joined beforehand, since a bare array would come out with commas
    // and no spaces.
    nothingAbout: names => `In ${names} habe ich dazu nichts gefunden.`,
    nothingFound: 'Nichts gefunden.',
    // Prints the number as it is. Whoever counts pages from 0 has to add 1 first, or the first
    // page would read "Seite 0".
    page: number => `Seite ${number}`,
    sources: 'Quellen',

    // Only exactly 1 takes the singular: 1 and "Mai" give "1 Besprechung (Mai)", while 0 gives "0
    // Besprechungen". The brackets are set here, so `period` comes without them.
    meetings: (count, period) => `${count} ${count === 1 ? 'Besprechung' : 'Besprechungen'} (${period})`,
    // The same choice as in `meetings`. The comparison is strict, so the count must be a number:
    // the string "1" would read "1 Dateien".
    files: count => (count === 1 ? '1 Datei' : `${count} Dateien`),
    noSources: 'keine Besprechungen oder Dateien, du bekommst also ein Formular zum Ausfüllen',
    noAccess: 'Auf eine Besprechung oder Datei dieser Frage hast du keinen Zugriff.',
    // The verb is singular, so this takes one file at a time. The file's name opens the sentence
    // and keeps its letters, even a small first one.
    noText: file => `${file} enthält keinen Text, den ich lesen kann.`,
    // This state passes: "noch" says that the recording is still going on. The two messages below
    // tell of a recording that is missing or couldn't be transcribed.
    isRecording: meeting => `${meeting} wird noch aufgenommen.`,
    // The name follows "Von" without an article, which would have to fit the gender of each name:
    // "Montagsrunde" gives "Von Montagsrunde gibt es keine Aufnahme."
    noRecording: meeting => `Von ${meeting} gibt es keine Aufnahme.`,
    // For one meeting, as "konnte" is singular; several need a message each.
    notTranscribed: meeting => `${meeting} konnte nicht transkribiert werden.`,
    // The old number comes first: 2 and 5 give "von 2 auf 5 Besprechungen". The numbers aren't
    // compared here, so equal ones would announce a change all the same.
    scopeChanged: (before, after) =>
      `Der Umfang dieser Unterhaltung hat sich von ${before} auf ${after} Besprechungen geändert. Das gilt für die nächsten Fragen.`,

    // A phrase to stand inside other text, with a small first letter and no full stop, in the same
    // form as `writeReport` and `makeSlides` below. A single question is written as a word, "eine
    // Frage beantworten", while 3 gives "3 Fragen beantworten".
    answerQuestions: count => (count === 1 ? 'eine Frage beantworten' : `${count} Fragen beantworten`),
    writeReport: 'einen Bericht schreiben',
    makeSlides: 'eine Präsentation erstellen',
    slides: 'Folien',
    reportOutline: 'Gliederung des Berichts',
    // The noun is fixed in the plural, which fits counts from 2 up: 6 gives "Gliederung für 6
    // Folien".
    slidesOutline: count => `Gliederung für ${count} Folien`,
    slidesReady: 'Die Präsentation ist fertig',
    emptyOutline: 'Die Gliederung hat keinen Abschnitt.',
    notMentioned: 'Dazu wurde nichts gesagt.',
    nothingNew: 'Nichts Neues',
    // Adds no full stop, unlike `figure`, which ends its sentence with the same words: "15
    // Minuten" gives "Ziel: 15 Minuten" here.
    goal: goal => `Ziel: ${goal}`,

    noModel: 'Das Sprachmodell hat nicht geantwortet.',
    serviceFailed: 'Beim Dienst ist etwas schiefgegangen. Versuche es erneut.',
    stopped: 'Die Aufgabe wurde angehalten.',
    cannotAnswer: `Das kann ich nicht beantworten. Dieser Assistent läuft auf deinem eigenen Rechner und kennt nur, was du hinzufügst.

Klicke unten auf **Besprechungen**, wähle eine oder zwei aus und probiere zum Beispiel:

- Was wurde beschlossen, und wer macht was?
- Schreibe den Wochenbericht für die Leitung.
- Erstelle sechs Folien für Montag.`,
  },

  letter: {
    subject: 'Betreff',
    greeting: 'Guten Tag!',
    decided: 'Wir haben Folgendes beschlossen:',
    regards: 'Viele Grüße',
  },

  templates: {
    'mgmt-weekly': {
      name: 'Wochenbericht',
      description: 'Fortschritt, Entscheidungen, Risiken und was die Leitung tun soll',
      sections: [
        'Die Woche im Überblick',
        'Fortschritt',
        'Entscheidungen',
        'Risiken und Probleme',
        'Offene Aufgaben',
        'Plan für nächste Woche',
        'Was wir von der Leitung brauchen',
      ],
    },
    'project-daily': {
      name: 'Tagesbericht',
      description: 'Kurz: heute erledigt, was im Weg steht und der Plan für morgen',
      sections: ['Heute erledigt', 'In Arbeit', 'Im Weg', 'Plan für morgen', 'Wo Hilfe nötig ist'],
    },
    'risk-review': {
      name: 'Risikoübersicht',
      description: 'Die Risiken, wer sich darum kümmert und wie',
      sections: [
        'Wo wir stehen',
        'Die wichtigsten Risiken',
        'Erledigt',
        'Was dagegen getan wird und von wem',
        'Wie es weitergeht',
      ],
    },
    'mgmt-brief-9': {
      name: 'Kurzbericht für die Leitung',
      description: 'Kernaussage, Fortschritt, Risiken und nötige Entscheidungen',
      sections: [
        'Titel',
        'Kernaussage',
        'Was beschlossen wurde',
        'Was fertig ist',
        'Die Zahlen',
        'Risiken',
        'Offene Fragen',
        'Plan für nächste Woche',
        'Nötige Entscheidungen',
      ],
    },
    'status-update-6': {
      name: 'Projektstand',
      description: 'Die Kurzform: Kernaussage, Fortschritt, Risiken, Plan',
      sections: [
        'Titel',
        'Kernaussage',
        'Fortschritt dieser Woche',
        'Risiken und Probleme',
        'Plan für nächste Woche',
        'Wo wir Hilfe brauchen',
      ],
    },
    'risk-deepdive-8': {
      name: 'Risiken im Detail',
      description: 'Risiken und Entscheidungen zuerst',
      sections: [
        'Titel',
        'Wo wir stehen',
        'Die wichtigsten Risiken',
        'Ihre Folgen in Zahlen',
        'Was dagegen getan wird',
        'Noch offen',
        'Nötige Entscheidungen',
        'Quellen',
      ],
    },
    'product-proposal-8': {
      name: 'Produktvorschlag',
      description: 'Vom Problem zu der einen Entscheidung, um die es geht',
      sections: [
        'Titel',
        'Das Problem, und wer es hat',
        'Was wir vorschlagen',
        'Was es schon gibt',
        'Die Zahlen dahinter',
        'Was wir noch nicht wissen',
        'Plan',
        'Worum wir bitten',
      ],
      hints: [
        '',
        'Wer hat das Problem? Nenne eine Person oder ein Team.\nWas kostet es sie jede Woche?\nWie behelfen sie sich heute?',
        'Der Vorschlag in einem Satz, ohne Fachwörter.\nWas ändert sich für die Person von Folie 2?',
        'Was wurde schon versucht, und mit wem?\nWas haben sie gesagt?\nWas lässt sich weiterverwenden?',
        'Was kostet es, bis der erste Kunde es benutzt?\nWas bringt oder spart es in einem Jahr?\nAb wann lohnt es sich?',
        'Die eine Annahme, an der alles hängt.\nWie sie sich in zwei Wochen prüfen lässt.',
        'Erster Monat: ein Versuch mit einem Team.\nZweiter Monat: was wir daraus gelernt haben.\nDritter Monat: alle, oder niemand.',
        'Eine Entscheidung, in einem Satz.\nWer trifft sie, und bis wann?',
      ],
    },
  },
  hints: {
    headline: 'Zwei oder drei Sätze für alle, die sonst nichts lesen.',
    done: 'Was seit dem letzten Mal fertig wurde und was sich dadurch geändert hat.',
    decision: 'Jede Entscheidung in einem Satz, mit dem Namen dessen, der sie getroffen hat.',
    risk: 'Was schiefgehen kann, wie schlimm das wäre und wer es im Auge behält.',
    task: 'Was zu tun ist, von wem und bis wann.',
    next: 'Die drei Dinge, die als Nächstes getan werden.',
    open: 'Fragen ohne Antwort, und wer sie sucht.',
    need: 'Was ihr braucht, von wem und bis wann.',
    figure: 'Die zwei oder drei Zahlen, an denen man sieht, ob es wirkt, neben denen vom letzten Mal.',
  },

  general: {
    greeting: `Hallo! Frag mich, was du möchtest, oder wähle unten eine Besprechung aus und frag, was darin beschlossen wurde.`,
    zeroTrust: `Zero Trust bedeutet: **Keiner Anfrage wird vertraut, nur weil sie von der richtigen Stelle kommt.** Wer im Büronetz sitzt, hat damit noch nichts bewiesen.

## Die Grundsätze

1. **Jedes Mal prüfen.** Wer fragt, von welchem Gerät, und ist das Gerät in Ordnung? Ein Passwort am Morgen reicht nicht.
2. **So wenig wie möglich erlauben.** Jeder kommt an das heran, was seine Aufgabe verlangt, und nur so lange, wie sie dauert.
3. **Mit dem Einbruch rechnen.** Netze werden in kleine Teile zerlegt, damit niemand von einem ins nächste kommt.
4. **Beobachten und aufzeichnen.** Ungewöhnliche Zugriffe fallen binnen Minuten auf und lassen sich später nachvollziehen.

## Womit anfangen

Zuerst ein zweiter Faktor für alle, dann eine Liste, wer worauf zugreifen darf. Die meisten Firmen finden darin Konten, die seit Jahren niemand benutzt. Sie zu schließen kostet nichts.`,
    dayPlan: `Halten wir es einfach: In einen Tag passen **eine große Sache, zwei mittlere** und alles, was schnell geht.

| Wann | Was |
|---|---|
| Die ersten 90 Minuten | Die große Sache, noch vor den E-Mails |
| Später Vormittag | Anrufe und Antworten, auf die andere warten |
| Nach dem Mittagessen | Die beiden mittleren Aufgaben, eine nach der anderen |
| Die letzte halbe Stunde | Kurze Antworten, und die große Sache von morgen auf einen Zettel |

Drei Fragen helfen, die große zu finden:

- Wonach wird dich diese Woche jemand fragen?
- Was hält andere auf, bis du es erledigt hast?
- Was hast du schon zweimal auf den nächsten Tag verschoben?

Wenn deine Aufgaben aus Besprechungen kommen, wähle sie unten aus und frag noch einmal. Dann plane ich den Tag nach dem, was du dort zugesagt hast.`,
    priorities: `Sortiere zweimal, nicht einmal.

1. **Danach, was passiert, wenn du es nicht tust.** Streiche alles, bei dem die ehrliche Antwort „nichts“ lautet.
2. **Danach, wer wartet.** Eine Aufgabe, die drei Leute aufhält, kommt vor einer, die nur dich aufhält.

Was übrig bleibt, kommt in vier Felder:

| | Bald | Später |
|---|---|---|
| **Wichtig** | Heute erledigen | Einen festen Tag dafür bestimmen |
| **Weniger wichtig** | Abgeben oder in zehn Minuten erledigen | Weglassen |

Dann schau nur auf die ersten fünf. Eine längere Liste ist ein Protokoll, kein Plan.`,
    comparison: `Dieser Vergleich entscheidet die meisten Fälle:

| Frage | Ansatz A | Ansatz B |
|---|---|---|
| Was kostet er im ersten Monat? | | |
| Was kostet er im dritten Jahr? | | |
| Was passiert an dem Tag, an dem er versagt? | | |
| Wer muss etwas Neues lernen? | | |
| Wie schwer ist der Weg zurück? | | |

Fülle die letzte Zeile zuerst aus. Ist der Weg zurück nur bei einem der beiden leicht, probiere diesen zwei Wochen lang aus: Ein Versuch sagt mehr als noch eine Besprechung.

Sind beide aufgeschrieben, füge sie unten mit **Dateien** hinzu und frag noch einmal. Dann stelle ich nebeneinander, was sie sagen.`,
    steps: `Geh rückwärts, vom Ende bis morgen früh.

1. **Beschreibe das Ende so, dass man es sehen kann.** Nicht „bessere Lieferungen“, sondern „kein Lkw wartet länger als 15 Minuten“.
2. **Frag, was kurz davor gelten muss.** Schreib zwei oder drei Bedingungen auf.
3. **Frag dasselbe bei jeder Bedingung**, bis du bei etwas ankommst, das jemand an einem Tag schafft.
4. **Markiere, was du nicht weißt.** Das sind die ersten Schritte: Eine Frage kostet eine Stunde, eine falsche Vermutung einen Monat.
5. **Gib jedem Schritt genau einen Namen.** Ein Schritt mit zwei Namen hat keinen.

Ging es in einer Besprechung um das Problem? Wähle sie unten aus und frag, wie es weitergeht.`,
    risk: `Ich sehe den Plan noch nicht. Füge ihn unten mit **Dateien** hinzu oder wähle die Besprechung aus, in der es um ihn ging. Dann nenne ich seine Risiken und die Stelle, an der sie stehen.

Diese fünf vergessen die meisten Pläne:

- **Eine Person weiß alles.** Was passiert, wenn sie zwei Wochen krank ist?
- **Ein Termin, über den andere entscheiden.** Lieferanten, Genehmigungen und Feiertage.
- **Alles beginnt am selben Tag.** Lass einen Teil, wie er war, damit es einen Weg zurück gibt.
- **Niemand hat die gefragt, die damit arbeiten werden.**
- **Keine Zahl sagt, ob es wirkt.** Miss einmal, bevor du anfängst.`,
    decision: `Gern, aber ich muss wissen, welche Besprechungen gemeint sind. Frühere lese ich nicht von selbst.

Klicke unten auf **Besprechungen**, wähle die der Woche aus und frag noch einmal. Du bekommst jede Entscheidung in einem Satz, mit einer Nummer, die zur Stelle in der Aufnahme führt.`,
    actionList: `Schick mir den Text oder füge ihn als Datei hinzu. Aus jedem Satz mache ich eine Aufgabe zum Abhaken.`,
  },
}
