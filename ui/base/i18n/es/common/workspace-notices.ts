import type { English, Translated } from '../../translated'

/** What the AI workspace itself says about questions, tasks and conversations. */
export const notices: Translated<English['notices']> = {
  analysing: 'Analizando la solicitud...',
  runningTasks: 'Ejecutando las tareas...',
  writingReport: 'Creando el informe...',
  makingSlides: 'Creando las diapositivas...',
  stopWaiting: 'Se detendrá en cuanto la tarea esté creada...',
  stopping: 'Deteniendo la tarea. Esperando la confirmación del servicio...',
  stopped: 'La tarea se detuvo',
  runStopped: 'La tarea se detuvo',
  stopFailed: 'No se pudo detener la tarea',
  noDevice: 'Vincula y elige un dispositivo antes de usar el Hub de reuniones',
  otherDevice: 'La conversación guardada pertenece a otro dispositivo o entorno',
  sendFailed: 'Falló la red o el servicio. Lo que escribiste sigue aquí. Inténtalo de nuevo.',
  tasksFailed: 'Las tareas fallaron. Inténtalo de nuevo.',
  reportFailed: 'No se pudo crear el informe. Inténtalo de nuevo.',
  slidesFailed: 'No se pudieron crear las diapositivas. Inténtalo de nuevo.',
  noPageCount: 'Al esquema le falta el número de diapositivas. Vuelve a generarlo.',
  reportTemplate_one: 'Ahora se usa la plantilla "{{name}}", con {{count}} capítulo:',
  reportTemplate: 'Ahora se usa la plantilla "{{name}}", con {{count}} capítulos:',
  slidesTemplate_one: 'Ahora se usa la plantilla "{{name}}", con {{count}} diapositiva',
  slidesTemplate: 'Ahora se usa la plantilla "{{name}}", con {{count}} diapositivas',
}
