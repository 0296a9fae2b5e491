import type { English, Translated } from '../translated'

/** The chat page and its history. */
export const chat: Translated<English['chat']> = {
  gatewayNotRunning: 'El Gateway no está activo',
  gatewayRequired: 'Inicia el Gateway para hablar con tus agentes.',
  welcome: {
    title: 'Chat de Kelvane',
    subtitle: '¿Qué puedo hacer por ti?',
    askQuestions: 'Realizar tareas',
    brainstorming: 'Varios agentes en paralelo',
  },
  /** Suggestions in an empty chat. A query is a prompt for the composer. */
  quickActions: {
    heading: '👏 Tu compañero de trabajo',
    mail: {
      title: 'Asistente de correo',
      description: 'Conecta tu buzón y escribe, lee, busca y ordena tus correos',
    },
    content: {
      title: 'Escribir textos',
      description: 'Textos para cualquier plataforma: títulos, artículos y guiones, con total libertad',
      query: `Llevas muchos años planificando y escribiendo contenidos. Trabaja conmigo en un texto y no empieces a escribir enseguida.

Averigua primero lo que falta:
- Tema: de qué asunto, producto, evento u opinión se trata
- Plataforma: dónde se publicará, por ejemplo una red social, un blog, un vídeo corto o un guion
- Lectores: para quién es y qué les importa más
- Objetivo: recomendar, vender, ganar seguidores, darse a conocer, dar voz a la marca o anunciar algo
- Estilo: profesional, relajado, incisivo, cálido o cualquier otro tono que percibas
- Material: ventajas, palabras clave, ejemplos, palabras que hay que evitar y lo que hay que decir de la marca

Pregunta en varias rondas de dos o tres preguntas. Que sean concretas y fáciles de responder, con algunas ideas para elegir. Si solo te doy un tema breve, propón primero algunas direcciones en vez de limitarte a preguntar.

Cuando sepas lo suficiente, resume el encargo en unas frases y pregúntame si puedes empezar.

Escribe solo cuando yo esté de acuerdo. Si no digo otra cosa, dame:
1. De tres a cinco títulos en estilos distintos
2. Un comienzo que atrape
3. El texto completo
4. Donde encaje, una llamada a la acción, una frase memorable, un resumen y una pregunta para los comentarios
5. Si el texto sirve para varias plataformas, propuestas para las demás versiones

Cualquier estilo vale. Guíame como en una charla entre amigos y no me hagas rellenar formularios.`,
    },
  },
  thinking: 'Razonamiento',
  processingTools: 'Procesando los resultados de las herramientas...',
  showInFolder: 'Mostrar en la carpeta',
  closePicture: 'Cerrar',
  restNotShown: 'El resto no se muestra. Con "Copiar" obtienes el texto completo.',
  file: 'Archivo',
  openFile: 'Abrir archivo',
  errors: {
    requestFailed: 'La solicitud falló. Inténtalo más tarde.',
    noResponse:
      'El modelo no respondió. Es posible que el proveedor no esté disponible o que la clave API no tenga cuota suficiente. Revisa la configuración del proveedor.',
    unknown: 'Se produjo un error',
    notSent: 'No se pudo enviar el mensaje',
    givenBack:
      'No se pudo enviar el mensaje "{{words}}". Vuelve a estar en el campo de texto de su conversación.',
    notDeleted: 'No se pudo eliminar la conversación: {{reason}}',
  },
  toolbar: {
    currentAgent: 'Hablando con {{agent}}',
    refresh: 'Actualizar conversación',
    showThinking: 'Mostrar razonamiento',
    hideThinking: 'Ocultar razonamiento',
  },
  composer: {
    gatewayStates: {
      stopped: 'detenido',
      starting: 'iniciando',
      reconnecting: 'reconectando',
      error: 'con error',
    },
    attachFiles: 'Adjuntar archivos',
    pickAgent: 'Elegir agente',
    agentPickerTitle: 'Enviar el próximo mensaje a otro agente',
    targetChip: '@{{agent}}',
    clearTarget: 'Quitar agente de destino',
    send: 'Enviar',
    stop: 'Detener',
    retryFailedAttachments: 'Reintentar los archivos con error',
    gatewayDisconnectedPlaceholder: 'El Gateway no está conectado...',
    gatewayStatus: 'gateway {{state}} | puerto: {{port}} {{pid}}',
    gatewayConnected: 'conectado',
  },
  historyBuckets: {
    today: 'Hoy',
    yesterday: 'Ayer',
    withinWeek: 'Últimos 7 días',
    withinTwoWeeks: 'Últimos 14 días',
    withinMonth: 'Últimos 30 días',
    older: 'Hace más de un mes',
  },
  taskPanel: {
    emptyBody:
      'Cuando el agente empiece a trabajar, Kelvane mostrará aquí su razonamiento, sus herramientas y sus estados.',
    status: {
      running_one: '{{count}} paso activo',
      running: '{{count}} pasos activos',
    },
  },
}
