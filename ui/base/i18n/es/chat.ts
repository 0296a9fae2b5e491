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
  thinking: 'Razonamiento',
  processingTools: 'Procesando los resultados de las herramientas...',
  restNotShown: 'El resto no se muestra. Con «Copiar» obtienes el texto completo.',
  file: 'Archivo',
  openFile: 'Abrir archivo',
  errors: {
    noResponse:
      'El modelo no ha respondido. Es posible que el proveedor no esté disponible o que la clave API no tenga cuota suficiente. Revisa la configuración del proveedor.',
    unknown: 'Se ha producido un error',
    notSent: 'No se pudo enviar el mensaje',
    givenBack: 'No se pudo enviar el mensaje «{{words}}». Vuelve a estar en el campo de texto de su chat.',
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
    withinWeek: 'Esta semana',
    withinTwoWeeks: 'Hace 2 semanas',
    withinMonth: 'Este mes',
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
