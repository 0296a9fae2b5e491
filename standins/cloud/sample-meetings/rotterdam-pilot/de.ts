/**
 * Holds the German script of the Rotterdam conversation, with each point written directly below
 * the spoken line it comes from. An unindented row starts with the speaker's number; a row
 * indented by two spaces starts with the kind of point and belongs to the line above it. That is
 * why no positions are needed, and why a spoken line must move together with its indented rows.
 * "Sprecher 2" in a task is the speaker written as `2:`, put into German. `{today}` is a
 * placeholder and stays untranslated; without a dollar sign the template literal leaves it as
 * plain text.
 */
export const de = `
1: Guten Morgen zusammen. Wir haben vierzig Minuten und eine einzige Frage: Starten wir das Pilotprojekt in Rotterdam wie geplant am 22., oder verschieben wir?
  topic: Pilotprojekt Rotterdam
  question: Es geht um die Frage, ob das Pilotprojekt in Rotterdam wie geplant am 22. April startet oder später.
2: Ich würde verschieben. Die Scanner kommen erst am selben Morgen, und die Nachtschicht hat sie noch gar nicht gesehen. Einen neuen Ablauf an der Rampe lernt niemand an einem Nachmittag.
  risk: Die Nachtschicht kennt die Scanner noch nicht, und einen neuen Ablauf an der Rampe lernt niemand an einem Nachmittag.
  map: Vorbereitung > Schulung der Nachtschicht
3: Bei der Schulung gebe ich dir recht. Aber wenn wir über Mitte Mai hinauskommen, geraten wir in die Hochsaison der Molkereien, und dann will an den Rampen keiner mehr etwas anfassen.
  risk: Ab Mitte Mai haben die Molkereien Hochsaison, dann lässt sich an den Rampen nichts mehr umstellen.
  map: Starttermin > Vor der Hochsaison der Molkereien
1: Bleiben also die ersten zwei Maiwochen. Was bräuchtet ihr, um zum 5. Ja zu sagen?
2: Ab dem 28. jemanden vor Ort, der uns schult, und ein Tor, das bis Freitag auf Papier weiterläuft, falls uns die Scanner im Stich lassen.
  task: Schulung vor Ort organisieren; Sprecher 2; 28. April
  next: Ab dem 28. April gibt es eine Schulung vor Ort.
  map: Vorbereitung > Schulung vor Ort ab 28. April
4: Tor 4 kann ich auf Papier lassen. Das kostet uns eine Woche lang zwei Leute. Die würde ich aus der Retoure nehmen, da ist bis zum Feiertag wenig los.
  decision: Tor 4 läuft bis Freitag, 9. Mai, auf Papier weiter, falls die Scanner ausfallen.
  done: Für die Woche, in der Tor 4 auf Papier läuft, sind zwei Leute aus der Retoure gefunden.
  map: Plan B > Tor 4 bis Freitag auf Papier
  map: Plan B > Zwei Leute aus der Retoure
3: Dann fehlt nur noch der Etikettendrucker. Der Lieferant hat die Firmware für die kleinen Etiketten immer noch nicht bestätigt. Ich rufe da gleich im Anschluss an.
  risk: Der Lieferant hat die Drucker-Firmware für die kleinen Etiketten noch nicht bestätigt.
  task: Beim Druckerlieferanten wegen der Firmware für die kleinen Etiketten anrufen; Sprecher 3; {today}
  open: Schafft der Drucker die kleinen Etiketten? Davon hängt am Donnerstag der Termin ab.
  map: Etikettendrucker > Firmware nicht bestätigt
1: Gut. Wenn der Drucker bis Donnerstag nicht bestätigt ist, reden wir noch mal. Sonst bleibt es beim 5.
  headline: Der Termin für das Pilotprojekt in Rotterdam wird vom 22. April auf den **5. Mai** verschoben, damit die Nachtschicht vor der ersten Lieferung geschult werden kann.
  decision: Das Projekt startet am 5. Mai. Ist der Etikettendrucker bis Donnerstag nicht bestätigt, wird der Termin neu besprochen.
  need: Eine schnelle Entscheidung am Donnerstag, falls die Drucker-Firmware dann noch nicht bestätigt ist.
  map: Starttermin > 5. Mai statt 22. April
  map: Etikettendrucker > Klärung bis Donnerstag
4: Noch etwas zu den Rampen. Das Ladegestell für die Scanner braucht eine eigene Steckdose, und der Elektriker kommt nur mittwochs.
1: Welchen Mittwoch kriegen wir noch?
4: Den 30. Ich buche ihn heute noch, bevor es jemand anders tut.
  task: Elektriker für die Steckdose des Ladegestells buchen; Sprecher 4; {today}
  next: Am 30. April schließt der Elektriker das Ladegestell an.
  map: Vorbereitung > Elektriker am 30. April
2: Und was ist mit den Fahrern, die mitten in der Umstellung ankommen? Am ersten Abend laufen ja beide Abläufe nebeneinander.
  risk: Am ersten Abend laufen an der Rampe beide Abläufe nebeneinander, und mittendrin kommen Fahrer an.
3: Ich würde jemanden an die Einfahrt stellen, der beide kennt. Nur an den ersten drei Abenden.
  decision: An den ersten drei Abenden steht jemand an der Einfahrt, der beide Abläufe kennt.
  map: Plan B > Jemand an der Einfahrt
2: Das könnte Jonas machen. Von ihm ist der alte Rampenplan, und die Scanner hat er schon in Antwerpen gesehen.
1: Dann frag ihn bitte. Und woran merken wir nach einer Woche, ob das Ganze etwas taugt?
  task: Jonas fragen, ob er an den ersten Abenden an der Einfahrt steht; Sprecher 2; vor dem Start
3: An den Minuten von der Einfahrt bis zum Tor. Im Moment sind es im Schnitt neunzehn. Wenn wir nicht unter fünfzehn kommen, sind die Scanner ihr Geld nicht wert.
  figure: Minuten von der Einfahrt bis zum Tor; 19; unter 15
  map: Woran wir es messen > Von der Einfahrt zum Tor unter 15 Minuten
4: Und zählt die Paletten, die am falschen Tor landen. Letzte Woche waren es elf.
  figure: Paletten am falschen Tor, pro Woche; 11; weniger
  map: Woran wir es messen > Paletten am falschen Tor
1: Gut, zwei Zahlen, jeden Morgen, an der Tafel neben der Kaffeemaschine.
  done: Es steht fest, woran das Pilotprojekt gemessen wird: zwei Zahlen, jeden Morgen, an der Tafel neben der Kaffeemaschine.
2: Weiß der Kunde eigentlich, dass wir den Termin verschieben?
1: Noch nicht. Ich schreibe ihm heute Nachmittag, sobald das mit dem Drucker klar ist. Die Hochsaison ist ihm wichtiger als der 22.
  task: Dem Kunden den neuen Termin mitteilen; Sprecher 1; {today}
3: Dann sind wir durch, und das in weniger als vierzig Minuten.
1: Schreib das auch an die Tafel. Danke euch allen.
`
