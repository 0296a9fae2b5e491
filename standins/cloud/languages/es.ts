/*
 * Supplies the Spanish wording, and the patterns that recognise what a Spanish question asks for,
 * under the same keys as `en`. Data goes two ways: `asks`, `pages`, `counts`, `begins` and
 * `smallWords` are for reading a question, the other texts are for writing answers, reports and
 * slides. The patterns are in lower case without the i flag, so a question has to be lower-cased
 * first: "hola" is a greeting, "Hola" isn't. Many word endings use \p{L}, which needs the u flag,
 * because \w stops at an accented letter. No pattern has the g flag, so none remembers a position
 * between calls.
 */
import type { CloudTexts } from './texts'

/**
 * The annotation checks this object against `CloudTexts` and gives the functions below their
 * parameter types, which is why none are written out. It can't check meaning or order. `counts`
 * must run upwards from three: 'seis' is at index 3, and 3 + 3 = 6. In 'product-proposal-8' the
 * eight hints belong to the eight sections by position, so a section moved alone would get its
 * neighbour's hint. Patterns may overlap: "planificar" fits both `task` and `next`, so a match
 * with one doesn't rule out the other.
 */
export const es: CloudTexts = {
  locale: 'es-ES',
  betweenSentences: ' ',
  // Spanish angle marks stand directly against the text, without inner spaces: `quoted('Bien.')`
  // gives «Bien.». Texts further down use the same marks inside their sentences, so a change of
  // style here leaves those behind.
  quoted: name => `«${name}»`,
  // The colon follows the label without a space before it, as Spanish requires. Neither part is
  // changed, so a label that ends in a colon would show two.
  labelled: (label, text) => `${label}: ${text}`,
  // The name follows unchanged, so '1' gives "Orador 1". The masculine form is fixed and doesn't
  // depend on who is speaking.
  speaker: name => `Orador ${name}`,
  // Person and date stand in brackets without a preposition, so `when` has to read well alone:
  // 'viernes' gives "(Ventas, viernes)." for the person 'Ventas'. The full stop is included, as in
  // English.
  task: (what, who, when) => `${what} (${who}, ${when}).`,
  // "objetivo" is in lower case because it continues the sentence after the comma.
  // `figure('Espera', '22 min', '15 min')` gives "Espera: 22 min, objetivo: 15 min." Values arrive
  // as finished strings, so a decimal comma has to be in them already.
  figure: (what, now, goal) => `${what}: ${now}, objetivo: ${goal}.`,
  tableHeads: { task: ['Qué', 'Quién', 'Para cuándo'], figure: ['Qué', 'Ahora', 'Objetivo'] },

  summary: {
    title: 'Resumen',
    decision: 'Decisiones',
    task: 'Tareas pendientes',
    risk: 'Riesgos y problemas',
    figure: 'Cómo lo medimos',
    nothing: 'No se ha anotado nada.',
    mindMap: 'Mapa mental',
    // Returns the news unchanged. The English version also declares a time and a list of people;
    // TypeScript accepts a function with fewer parameters, and the extra arguments of a call are
    // simply ignored. A language that opens with them can declare them without any change here.
    opening: news => news,
  },

  asks: {
    headline: /resum(en|ir|e (la|el|las|los|est[aeo]))\b|panorama|compar\p{L}*/u,
    decision: /decid\p{L}*|decisi(ón|ones)|acord\p{L}*|conclusi(ón|ones)/u,
    risk: /riesgos?|problemas?|obstáculos?/u,
    open: /sin resolver|preguntas? abiertas?/u,
    task: /tareas?|pendientes?|(tengo|tiene|tenemos|hay) que|planificar|\bplan\b|quién hace qué|responsables?/u,
    next: /planificar|\bplan\b|próxim\p{L}* (pasos?|semana)|qué sigue/u,
    figure: /cifras?|números?|medi(mos|r|do)|cuánt[ao]s?/u,
    need: /la dirección|aprob\p{L}*/u,
    letter: /(escrib|redact|prepar)\p{L}*.*(correo|carta|mensaje)/u,
    making: /escrib\p{L}*|redact\p{L}*|\bcrear?\b|prepar\p{L}*|diseñ\p{L}*|\b(haz|hacer)\b/u,
    report: /informes?/u,
    slides: /diapositivas?|presentación/u,
    fromReport: /(a partir|basad[ao]s?)[^,.]*informe/u,
    atOnce: /ahora mismo|de inmediato|enseguida/u,
    daily: /diario/u,
    proposal: /propuesta/u,
    greeting: /^\W*(hola|buen[oa]s (días|tardes|noches))/u,
    zeroTrust: /confianza cero/u,
    dayPlan: /planific\p{L}* .*(hoy|día|jornada)/u,
    priorities: /priori(dad|za)/u,
    comparison: /compar|puntos fuertes|ventajas y/u,
    steps: /\bdivid|descomp|problema complejo/u,
    actionList: /(convierte|haz|crea) .*lista de tareas/u,
  },
  pages: /diapositivas?|páginas?/u,
  counts: ['tres', 'cuatro', 'cinco', 'seis', 'siete', 'ocho', 'nueve', 'diez'],
  begins: 'arranca arrancar comienza comenzar empieza empezar inicio',
  smallWords: `a al algo antes como cómo con cuál cuáles cuándo de del desde dijo dónde el ella en entre era es esa ese eso esta está este
    esto favor fue ha hacer hay han la las le les lo los más me mi muy nada ni no nos o para pero por porque qué que quién quiénes se sea ser si sí
    sin sobre son su sus también te tiene todo tu un una uno y ya frase frases habló hablamos reunión trata trató tres`,

  assistant: {
    headline: 'En resumen',
    decision: 'Qué se ha decidido',
    risk: 'Qué puede salir mal',
    open: 'Sin resolver',
    task: 'Qué hay que hacer',
    next: 'Qué viene después',
    figure: 'Las cifras',
    need: 'Lo que necesitamos de la dirección',
    // The names follow "en", so a joined list has to read well after that preposition: 'A y B'
    // gives "en A y B." The conjunction between them must already be Spanish, as nothing is
    // translated here.
    nothingAbout: names => `No he encontrado nada sobre esto en ${names}.`,
    nothingFound: 'No se ha encontrado nada.',
    // `number` is an ordinary parameter name here; TypeScript keeps type names and values apart,
    // so it doesn't clash with the type. The value goes in as it comes: 3 gives "página 3".
    page: number => `página ${number}`,
    sources: 'Fuentes',

    // Both forms are written out because the plural isn't the singular with an ending: "reunión"
    // loses its accent in "reuniones". Zero takes the plural, as Spanish wants: 0 gives "0
    // reuniones", 1 gives "1 reunión".
    meetings: (count, period) => `${count} ${count === 1 ? 'reunión' : 'reuniones'} (${period})`,
    // Zero goes to the second branch and gives "0 archivos". The noun is the same word as the
    // **Archivos** button named in the texts under `general`; rename them together, or the
    // instructions no longer match.
    files: count => (count === 1 ? '1 archivo' : `${count} archivos`),
    noSources: 'sin reuniones ni archivos, así que recibirás un formulario para rellenar',
    noAccess: 'No tienes acceso a una de las reuniones o archivos de esta pregunta.',
    // The subject "yo" is spelled out because "pueda" alone could also refer to the file. The
    // sentence thus says that the assistant can't read any text in it, not that the file can't be
    // read by anybody.
    noText: file => `${file} no tiene texto que yo pueda leer.`,
    // The title comes first without an article, so the sentence needs no gender for it. "Todavía"
    // marks the state as temporary, unlike the two messages that follow.
    isRecording: meeting => `${meeting} todavía se está grabando.`,
    // For a meeting without any recording. It has no "todavía", so it doesn't lead the user to
    // expect one later.
    noRecording: meeting => `${meeting} no tiene grabación.`,
    // For a recording that exists but couldn't be turned into text. The impersonal "se ha podido"
    // needs no participle that agrees with the title, so it fits a title of either gender.
    notTranscribed: meeting => `${meeting} no se ha podido transcribir.`,
    // Reads "de 2 a 5 reuniones" for `scopeChanged(2, 5)`: the old count comes first, and the noun
    // stands once, behind the second number. Its plural is fixed. The subject of "Se aplica" is
    // the scope, so keep the two sentences together.
    scopeChanged: (before, after) =>
      `El alcance de esta conversación ha pasado de ${before} a ${after} reuniones. Se aplica a las próximas preguntas.`,

    // Begins with an infinitive in lower case, like `writeReport` and `makeSlides`, so the three
    // can take the same place in a sentence. The singular says "una" because "pregunta" is
    // feminine; a digit is used from two upwards, and for zero: 4 gives "responder a 4 preguntas".
    answerQuestions: count => (count === 1 ? 'responder a una pregunta' : `responder a ${count} preguntas`),
    writeReport: 'escribir un informe',
    makeSlides: 'crear una presentación',
    slides: 'Diapositivas',
    reportOutline: 'Esquema del informe',
    // The noun is the one that the `pages` and `slides` patterns recognise in a question, so the
    // user reads back a word that the assistant also understands. It is plural for any count: 6
    // gives "Esquema para 6 diapositivas".
    slidesOutline: count => `Esquema para ${count} diapositivas`,
    slidesReady: 'La presentación está lista',
    emptyOutline: 'El esquema no tiene ninguna sección.',
    notMentioned: 'No se ha dicho nada sobre esto.',
    nothingNew: 'Sin novedades',
    // The parameter hides nothing: the key `goal` is a property, not a variable, so the template
    // reads the argument. The capital letter suits a label at the start of a line, while `figure`
    // above carries the lower-case form for use within a sentence.
    goal: goal => `Objetivo: ${goal}`,

    noModel: 'El modelo de lenguaje no ha respondido.',
    serviceFailed: 'El servicio ha fallado. Inténtalo de nuevo.',
    stopped: 'La tarea se ha detenido.',
    cannotAnswer: `Eso no lo puedo responder. Este asistente funciona en tu propio ordenador y solo ha leído lo que añades.

Haz clic abajo en **Reuniones**, marca una o dos y prueba, por ejemplo:

- ¿Qué se ha decidido y quién hace qué?
- Escribe el informe semanal para la dirección.
- Crea seis diapositivas para el lunes.`,
  },

  letter: {
    subject: 'Asunto',
    greeting: 'Buenos días:',
    decided: 'Esto es lo que hemos decidido:',
    regards: 'Un saludo',
  },

  templates: {
    'mgmt-weekly': {
      name: 'Informe semanal',
      description: 'Avances, decisiones, riesgos y lo que se necesita de la dirección',
      sections: [
        'Resumen de la semana',
        'Avances',
        'Decisiones',
        'Riesgos y problemas',
        'Tareas pendientes',
        'Plan para la próxima semana',
        'Lo que necesitamos de la dirección',
      ],
    },
    'project-daily': {
      name: 'Informe diario',
      description: 'Breve: lo hecho hoy, los obstáculos y el plan para mañana',
      sections: ['Hecho hoy', 'En curso', 'Obstáculos', 'Plan para mañana', 'Dónde hace falta ayuda'],
    },
    'risk-review': {
      name: 'Revisión de riesgos',
      description: 'Los riesgos, quién se ocupa de cada uno y cómo',
      sections: [
        'Situación actual',
        'Los riesgos más importantes',
        'Resueltos',
        'Qué se hace al respecto y quién',
        'Seguimiento',
      ],
    },
    'mgmt-brief-9': {
      name: 'Resumen para la dirección',
      description: 'Mensaje clave, avances, riesgos y decisiones necesarias',
      sections: [
        'Portada',
        'Mensaje clave',
        'Qué se ha decidido',
        'Lo que está hecho',
        'Las cifras',
        'Riesgos',
        'Preguntas abiertas',
        'Plan para la próxima semana',
        'Decisiones que necesitamos',
      ],
    },
    'status-update-6': {
      name: 'Estado del proyecto',
      description: 'La versión breve: mensaje clave, avances, riesgos y plan',
      sections: [
        'Portada',
        'Mensaje clave',
        'Avances de esta semana',
        'Riesgos y problemas',
        'Plan para la próxima semana',
        'Dónde necesitamos ayuda',
      ],
    },
    'risk-deepdive-8': {
      name: 'Riesgos en detalle',
      description: 'Primero los riesgos y las decisiones',
      sections: [
        'Portada',
        'Situación actual',
        'Los riesgos más importantes',
        'Su impacto en cifras',
        'Qué se hace al respecto',
        'Sin resolver',
        'Decisiones que necesitamos',
        'Fuentes',
      ],
    },
    'product-proposal-8': {
      name: 'Propuesta de producto',
      description: 'Del problema a la única decisión que pides',
      sections: [
        'Portada',
        'El problema, y quién lo tiene',
        'Qué proponemos',
        'Qué hay ya',
        'Las cifras que lo respaldan',
        'Lo que aún no sabemos',
        'Plan',
        'Qué pedimos',
      ],
      hints: [
        '',
        '¿Quién tiene el problema? Nombra a una persona o a un equipo.\n¿Cuánto les cuesta cada semana?\n¿Cómo se las arreglan hoy?',
        'La propuesta en una frase, sin tecnicismos.\n¿Qué cambia para la persona de la diapositiva 2?',
        '¿Qué se ha probado ya, y con quién?\n¿Qué dijeron?\n¿Qué se puede aprovechar?',
        '¿Cuánto cuesta hasta que lo use el primer cliente?\n¿Qué aporta o ahorra en un año?\n¿Desde cuándo sale a cuenta?',
        'La única suposición de la que todo depende.\nCómo comprobarla en dos semanas.',
        'Primer mes: una prueba con un equipo.\nSegundo mes: lo que hemos aprendido de ella.\nTercer mes: todos, o nadie.',
        'Una decisión, en una frase.\n¿Quién la toma, y para cuándo?',
      ],
    },
  },
  hints: {
    headline: 'Dos o tres frases para quien no vaya a leer nada más.',
    done: 'Qué se ha terminado desde la última vez y qué ha cambiado con ello.',
    decision: 'Cada decisión en una frase, con el nombre de quien la tomó.',
    risk: 'Qué puede salir mal, cómo de grave sería y quién lo vigila.',
    task: 'Qué hay que hacer, quién y para cuándo.',
    next: 'Las tres cosas que se harán a continuación.',
    open: 'Preguntas sin respuesta, y quién la busca.',
    need: 'Qué necesitáis, de quién y para cuándo.',
    figure: 'Las dos o tres cifras que dicen si funciona, junto a las de la última vez.',
  },

  general: {
    greeting: `¡Hola! Pregúntame lo que quieras, o marca abajo una reunión y pregunta qué se decidió en ella.`,
    zeroTrust: `Confianza cero significa que **ninguna petición se da por buena solo por venir de donde viene**. Estar dentro de la red de la oficina no demuestra nada.

## Los principios

1. **Comprobar cada vez.** ¿Quién lo pide, desde qué dispositivo, y está ese dispositivo en buen estado? Una contraseña por la mañana no basta.
2. **Dar lo mínimo.** Cada persona llega a lo que su tarea necesita, y solo mientras dure.
3. **Contar con que alguien entrará.** Las redes se dividen en partes pequeñas, para que nadie pase de una a otra.
4. **Vigilar y dejar constancia.** Un acceso fuera de lo normal se nota en minutos y se puede rastrear después.

## Por dónde empezar

Primero, un segundo factor para todos; después, una lista de quién puede acceder a qué. La mayoría de las empresas encuentra en ella cuentas que nadie usa desde hace años. Cerrarlas no cuesta nada.`,
    dayPlan: `Vamos a lo sencillo: en un día caben **una tarea grande, dos medianas** y todo lo que sea rápido.

| Cuándo | Qué |
|---|---|
| Los primeros 90 minutos | La tarea grande, antes de abrir el correo |
| A última hora de la mañana | Llamadas y respuestas que otros esperan |
| Después de comer | Las dos tareas medianas, una detrás de otra |
| La última media hora | Respuestas rápidas, y la tarea grande de mañana apuntada en una nota |

Tres preguntas ayudan a encontrar la grande:

- ¿Por qué te van a preguntar esta semana?
- ¿Qué tiene parada a otra persona hasta que tú lo hagas?
- ¿Qué has dejado ya dos veces para el día siguiente?

Si tus tareas salen de reuniones, márcalas abajo y vuelve a preguntar. Entonces preparo el día con lo que prometiste en ellas.`,
    priorities: `Ordena dos veces, no una.

1. **Por lo que pasa si no lo haces.** Tacha todo aquello en lo que la respuesta sincera sea «nada».
2. **Por quién está esperando.** Una tarea que retiene a tres personas va antes que una que solo te retiene a ti.

Lo que queda va en cuatro casillas:

| | Pronto | Más tarde |
|---|---|---|
| **Importa** | Hazlo hoy | Ponle un día fijo |
| **Importa poco** | Pásalo a otra persona, o resuélvelo en diez minutos | Déjalo |

Después mira solo las cinco primeras. Una lista más larga es un registro, no un plan.`,
    comparison: `Esta comparación resuelve la mayoría de los casos:

| Pregunta | Enfoque A | Enfoque B |
|---|---|---|
| ¿Cuánto cuesta el primer mes? | | |
| ¿Cuánto cuesta el tercer año? | | |
| ¿Qué pasa el día que falla? | | |
| ¿Quién tiene que aprender algo nuevo? | | |
| ¿Es difícil volver atrás? | | |

Rellena primero la última fila. Si solo con uno de los dos es fácil volver atrás, prueba ese durante dos semanas: una prueba dice más que otra reunión.

Si los dos están por escrito, añádelos abajo con **Archivos** y vuelve a preguntar. Entonces pongo lado a lado lo que dice cada uno.`,
    steps: `Ve hacia atrás, desde el final hasta mañana por la mañana.

1. **Escribe el final como algo que se pueda ver.** No «mejores entregas», sino «ningún camión espera más de 15 minutos».
2. **Pregúntate qué tiene que ser cierto justo antes.** Apunta dos o tres condiciones.
3. **Pregunta lo mismo de cada condición**, hasta llegar a algo que una persona pueda hacer en un día.
4. **Marca lo que no sabes.** Esos son los primeros pasos: una pregunta cuesta una hora; una suposición equivocada, un mes.
5. **Pon un solo nombre a cada paso.** Un paso con dos nombres no tiene ninguno.

¿Se habló del problema en una reunión? Márcala abajo y pregunta qué sigue.`,
    risk: `Todavía no veo el plan. Añádelo abajo con **Archivos**, o marca la reunión en la que se habló de él, y te digo sus riesgos y dónde aparece cada uno.

Estos son los cinco que olvida la mayoría de los planes:

- **Una sola persona lo sabe todo.** ¿Qué pasa si está enferma dos semanas?
- **Una fecha que deciden otros.** Proveedores, permisos y festivos.
- **Todo empieza el mismo día.** Deja una parte como estaba, para poder volver atrás.
- **Nadie ha preguntado a quienes van a trabajar con ello.**
- **Ningún número dice si funciona.** Mide una vez antes de empezar.`,
    decision: `Con mucho gusto, pero necesito saber de qué reuniones. Las anteriores no las leo por mi cuenta.

Haz clic abajo en **Reuniones**, marca las de la semana y vuelve a preguntar. Tendrás cada decisión en una frase, con un número que lleva a ese momento de la grabación.`,
    actionList: `Envíame el texto o añádelo como archivo. De cada frase hago una tarea que se puede marcar.`,
  },
}
