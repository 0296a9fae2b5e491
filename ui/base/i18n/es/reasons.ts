import type { English, Translated } from '../translated'

/** Why something has failed. */
export const reasons: Translated<English['reasons']> = {
  invalidJson: '{{path}} no contiene un JSON válido. Corrígelo en un editor e inténtalo de nuevo.',
  unreadableFile: 'No se puede leer {{path}}: {{reason}}',
  readOnlyFile: '{{path}} es de solo lectura, así que no se guardó nada.',
  otherEncoding:
    '{{path}} no está codificado en UTF-8. Guárdalo como UTF-8 en un editor e inténtalo de nuevo.',
  openQuote: 'En {{path}} hay unas comillas sin cerrar. Ciérralas en un editor e inténtalo de nuevo.',
  busyFile: 'Otro programa escribe continuamente en {{path}}. Ciérralo e inténtalo de nuevo.',
  secureStorage: 'El almacenamiento seguro de este equipo no está disponible',
  offline: 'No hay conexión con la red. Comprueba tu conexión.',
  unreachable: 'No se puede conectar con {{host}} ({{reason}})',
  portTaken: 'Otro programa usa el puerto {{port}}. Ciérralo e inténtalo de nuevo.',
  otherUsersGateway: 'Otro usuario de este equipo ejecuta un Gateway en el puerto {{port}}.',
  noRuntime: 'El entorno de ejecución de los agentes no está instalado.',
  gatewayFailed: 'No se pudo iniciar el Gateway. Consulta su registro en la configuración.',
  signInTimeout: 'El inicio de sesión tardó demasiado. Empieza de nuevo.',
  signInFailed: 'El proveedor rechazó el inicio de sesión ({{reason}})',
  keyRequired: 'Escribe una clave API',
  noProviderThere: 'Ningún proveedor de modelos responde en esta dirección',
  connectionError: 'La conexión falló ({{reason}})',
  noBotToken: 'Escribe el token del bot',
  noAllowedUser: 'Escribe al menos un ID de usuario',
  badBotToken: 'El token del bot no es válido',
  userToken: 'Este token es de una persona, no de un bot',
  botTaken: 'Otro agente ya usa este bot. Cada agente necesita el suyo.',
  whatsappLoggedOut: 'WhatsApp cerró la sesión en este equipo. Vuelve a vincular el teléfono.',
  whatsappSilent: 'WhatsApp no responde. Inténtalo más tarde.',
  whatsappMissing: 'Esta versión de Kelvane no puede conectarse a WhatsApp.',
  registrySilent: 'El catálogo de habilidades no responde. Inténtalo más tarde.',
  gone: 'Ya no existe. Actualiza la página.',
}
