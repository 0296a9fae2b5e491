/**
 * Holds the French script, where punctuation needs the most care. French sets a space before a
 * colon, and some points contain one in their text, as in "la saison laitière : plus aucun
 * changement"; only the first colon of a row ends its label. Semicolons are kept for the fields of
 * tasks and figures, so "19; moins de 15" is the present value followed by the aim. Task owners
 * are spelled out because the speaker above may be someone else: the request to ask Jonas comes
 * from speaker 1, but the task belongs to "Orateur 2". Apostrophes need no escaping inside
 * backticks.
 */
export const fr = `
1: Bonjour à tous. On a quarante minutes et une seule question : est-ce qu'on lance le pilote de Rotterdam le 22 comme prévu, ou est-ce qu'on le décale ?
  topic: Projet pilote de Rotterdam
  question: La question est de savoir si le projet pilote de Rotterdam démarre le 22 avril comme prévu, ou plus tard.
2: Moi, je le décalerais. Les scanners arrivent le matin même, et l'équipe de nuit ne les a encore jamais vus. Personne n'apprend une nouvelle façon de travailler à quai en un après-midi.
  risk: L'équipe de nuit n'a pas encore vu les scanners, et personne n'apprend une nouvelle façon de travailler à quai en un après-midi.
  map: Préparation > Formation de l'équipe de nuit
3: Pour la formation, je suis d'accord. Mais si on dépasse la mi-mai, on tombe en pleine saison laitière, et là, plus personne ne voudra toucher au fonctionnement des quais.
  risk: À partir de la mi-mai, c'est la saison laitière : plus aucun changement n'est possible sur les quais.
  map: Date de démarrage > Avant la saison laitière
1: Il nous reste donc les deux premières semaines de mai. Qu'est-ce qu'il vous faudrait pour dire oui au 5 ?
2: Un formateur sur place dès le 28, et un quai qui reste sur papier jusqu'au vendredi, au cas où les scanners nous lâcheraient.
  task: Faire venir un formateur sur place; Orateur 2; 28 avril
  next: À partir du 28 avril, il y a une formation sur place.
  map: Préparation > Formateur sur place dès le 28 avril
4: Je peux garder le quai 4 sur papier. Ça nous prend deux personnes pendant une semaine. Je les prendrais aux retours, c'est calme chez eux jusqu'au pont.
  decision: Le quai 4 reste sur papier jusqu'au vendredi 9 mai, au cas où les scanners tomberaient en panne.
  done: Deux personnes des retours sont trouvées pour la semaine où le quai 4 reste sur papier.
  map: Plan B > Quai 4 sur papier jusqu'à vendredi
  map: Plan B > Deux personnes des retours
3: Alors il ne manque plus que l'imprimante à étiquettes. Le fournisseur n'a toujours pas confirmé le micrologiciel pour les petites étiquettes. Je les appelle juste après.
  risk: Le fournisseur n'a toujours pas confirmé le micrologiciel de l'imprimante pour les petites étiquettes.
  task: Appeler le fournisseur de l'imprimante au sujet du micrologiciel pour les petites étiquettes; Orateur 3; {today}
  open: L'imprimante gère-t-elle les petites étiquettes ? La date en dépend jeudi.
  map: Imprimante à étiquettes > Micrologiciel non confirmé
1: Très bien. Si l'imprimante n'est pas confirmée d'ici jeudi, on en reparle. Sinon, c'est le 5.
  headline: Le démarrage du projet pilote de Rotterdam est décalé du 22 avril au **5 mai**, pour que l'équipe de nuit soit formée avant la première livraison.
  decision: Le projet démarre le 5 mai. Si l'imprimante à étiquettes n'est pas confirmée d'ici jeudi, la date sera rediscutée.
  need: Une décision rapide jeudi, si le micrologiciel de l'imprimante n'est toujours pas confirmé.
  map: Date de démarrage > Le 5 mai au lieu du 22 avril
  map: Imprimante à étiquettes > À régler d'ici jeudi
4: Encore une chose sur les quais. Le rack de charge des scanners a besoin de sa propre prise, et l'électricien ne passe que le mercredi.
1: Quel mercredi est encore possible ?
4: Le 30. Je le réserve aujourd'hui, avant que quelqu'un d'autre ne le fasse.
  task: Réserver l'électricien pour la prise du rack de charge; Orateur 4; {today}
  next: L'électricien branche le rack de charge le 30 avril.
  map: Préparation > Électricien le 30 avril
2: Et les chauffeurs qui arrivent en plein changement ? Le premier soir, les deux méthodes vont tourner en parallèle.
  risk: Le premier soir, les deux méthodes tournent en parallèle sur les quais, et des chauffeurs arrivent au milieu.
3: Je mettrais à l'entrée quelqu'un qui connaît les deux. Juste les trois premiers soirs.
  decision: Les trois premiers soirs, quelqu'un qui connaît les deux méthodes se tient à l'entrée.
  map: Plan B > Une personne à l'entrée
2: Ça pourrait être Jonas. C'est lui qui a dessiné l'ancien plan des quais, et il a déjà vu les scanners à Anvers.
1: Alors demande-lui, s'il te plaît. Et au bout d'une semaine, comment saura-t-on si le pilote vaut quelque chose ?
  task: Demander à Jonas s'il peut se tenir à l'entrée les premiers soirs; Orateur 2; avant le démarrage
3: Aux minutes entre l'entrée et le quai. Aujourd'hui, c'est dix-neuf en moyenne. Si on ne passe pas sous les quinze, les scanners ne valent pas leur prix.
  figure: Minutes entre l'entrée et le quai; 19; moins de 15
  map: Comment on le mesure > De l'entrée au quai en moins de 15 minutes
4: Et comptez les palettes qui finissent au mauvais quai. La semaine dernière, il y en a eu onze.
  figure: Palettes au mauvais quai, par semaine; 11; moins
  map: Comment on le mesure > Palettes au mauvais quai
1: D'accord, deux chiffres, tous les matins, sur le tableau à côté de la machine à café.
  done: On sait comment mesurer le projet pilote : deux chiffres, tous les matins, sur le tableau à côté de la machine à café.
2: Le client sait qu'on décale la date ?
1: Pas encore. Je lui écris cet après-midi, dès que c'est réglé pour l'imprimante. La saison laitière compte plus pour lui que le 22.
  task: Annoncer la nouvelle date au client; Orateur 1; {today}
3: Alors on a fini, et en moins de quarante minutes.
1: Note ça aussi sur le tableau. Merci à tous.
`
