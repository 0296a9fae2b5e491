import type { English, Translated } from '../../translated'

/** The templates that the AI workspace brings along, by their codes. */
export const builtInTemplates: Translated<English['builtInTemplates']> = {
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
      'Avance del proyecto',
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
}
