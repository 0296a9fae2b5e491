/**
 * Holds the Spanish script, row for row in step with the English, German and French ones: 22
 * spoken lines and 35 points, in the same order and of the same kinds. In a `map` row the part
 * before `>` is the branch and the part after it the entry. Branch names recur word for word,
 * since the text is all that shows which entries belong together: "Plan B" appears three times,
 * twice for dock 4 and once for the person at the entrance. A branch renamed in one row would
 * stand apart from its siblings, so rename it in all of them.
 */
export const es = `
1: Buenos días. Tenemos cuarenta minutos y una sola pregunta: ¿arrancamos el piloto de Róterdam el 22, como estaba previsto, o lo aplazamos?
  topic: Proyecto piloto de Róterdam
  question: La cuestión es si el proyecto piloto de Róterdam arranca el 22 de abril, como estaba previsto, o más tarde.
2: Yo lo aplazaría. Los escáneres llegan esa misma mañana y el turno de noche todavía no los ha visto. Nadie aprende una rutina de muelle nueva en una tarde.
  risk: El turno de noche todavía no ha visto los escáneres, y nadie aprende una rutina de muelle nueva en una tarde.
  map: Preparación > Formación del turno de noche
3: En lo de la formación, de acuerdo. Pero si pasamos de mediados de mayo nos metemos en la temporada láctea, y entonces nadie va a querer tocar nada en los muelles.
  risk: A partir de mediados de mayo es la temporada láctea y en los muelles ya no se podrá cambiar nada.
  map: Fecha de inicio > Antes de la temporada láctea
1: Entonces nos quedan las dos primeras semanas de mayo. ¿Qué haría falta para decir que sí al 5?
2: Un formador aquí desde el 28, y un muelle que siga en papel hasta el viernes, por si los escáneres nos fallan.
  task: Traer a un formador; Orador 2; 28 de abril
  next: Desde el 28 de abril hay formación en el centro.
  map: Preparación > Formador en el centro desde el 28 de abril
4: El muelle 4 puede seguir en papel. Nos cuesta dos personas durante una semana. Las sacaría de devoluciones, que están tranquilos hasta el puente.
  decision: El muelle 4 sigue en papel hasta el viernes 9 de mayo, por si fallan los escáneres.
  done: Ya hay dos personas de devoluciones para la semana en que el muelle 4 sigue en papel.
  map: Plan B > Muelle 4 en papel hasta el viernes
  map: Plan B > Dos personas de devoluciones
3: Entonces solo falta la impresora de etiquetas. El proveedor sigue sin confirmar el firmware para las etiquetas pequeñas. Los llamo en cuanto salgamos de aquí.
  risk: El proveedor sigue sin confirmar el firmware de la impresora para las etiquetas pequeñas.
  task: Llamar al proveedor de la impresora por el firmware para las etiquetas pequeñas; Orador 3; {today}
  open: ¿Puede la impresora con las etiquetas pequeñas? De eso depende la fecha el jueves.
  map: Impresora de etiquetas > Firmware sin confirmar
1: Bien. Si el jueves la impresora sigue sin confirmar, lo volvemos a hablar. Si no, queda el 5.
  headline: El inicio del proyecto piloto de Róterdam se aplaza del 22 de abril al **5 de mayo**, para que el turno de noche conozca los escáneres antes de la primera entrega.
  decision: El proyecto arranca el 5 de mayo. Si el jueves la impresora de etiquetas sigue sin confirmar, se vuelve a hablar de la fecha.
  need: Una decisión rápida el jueves, si el firmware de la impresora sigue sin confirmar.
  map: Fecha de inicio > 5 de mayo en lugar del 22 de abril
  map: Impresora de etiquetas > Se resuelve antes del jueves
4: Una cosa más sobre los muelles. El cargador de los escáneres necesita un enchufe propio, y el electricista solo viene los miércoles.
1: ¿Qué miércoles queda libre?
4: El 30. Lo reservo hoy, antes de que se nos adelante alguien.
  task: Reservar al electricista para el enchufe del cargador; Orador 4; {today}
  next: El electricista conecta el cargador el 30 de abril.
  map: Preparación > Electricista el 30 de abril
2: ¿Y los conductores que lleguen en pleno cambio? La primera noche van a funcionar las dos rutinas a la vez.
  risk: La primera noche funcionan las dos rutinas a la vez en los muelles, y llegan conductores en pleno cambio.
3: Yo pondría en la entrada a alguien que conozca las dos. Solo las tres primeras noches.
  decision: Las tres primeras noches habrá en la entrada alguien que conoce las dos rutinas.
  map: Plan B > Una persona en la entrada
2: Podría ser Jonas. El plano antiguo de los muelles lo dibujó él, y ya vio los escáneres en Amberes.
1: Pues pregúntale, por favor. ¿Y cómo sabremos después de una semana si el piloto sirve de algo?
  task: Preguntar a Jonas si puede estar en la entrada las primeras noches; Orador 2; antes del inicio
3: Por los minutos que pasan de la entrada al muelle. Ahora son diecinueve de media. Si no bajamos de quince, los escáneres no valen lo que cuestan.
  figure: Minutos de la entrada al muelle; 19; menos de 15
  map: Cómo lo medimos > De la entrada al muelle en menos de 15 minutos
4: Y hay que contar los palés que acaban en el muelle equivocado. La semana pasada fueron once.
  figure: Palés en el muelle equivocado, por semana; 11; menos
  map: Cómo lo medimos > Palés en el muelle equivocado
1: Perfecto, dos números, todas las mañanas, en la pizarra de al lado de la cafetera.
  done: Ya está decidido cómo se mide el proyecto piloto: dos números, todas las mañanas, en la pizarra de al lado de la cafetera.
2: ¿El cliente sabe que cambiamos la fecha?
1: Todavía no. Le escribo esta tarde, en cuanto esté resuelto lo de la impresora. Le importa más la temporada láctea que el 22.
  task: Avisar al cliente de la nueva fecha; Orador 1; {today}
3: Pues ya está, y en menos de cuarenta minutos.
1: Apunta eso también en la pizarra. Gracias a todos.
`
