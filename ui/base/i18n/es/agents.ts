import type { English, Translated } from '../translated'

/** The agents page. */
export const agents: Translated<English['agents']> = {
  title: 'Agentes',
  subtitle:
    'Crea agentes con su propio canal, espacio de trabajo y modelo. Pueden heredar los archivos de instrucciones y la autenticación del agente principal, y puedes modificarlos en el chat cuando quieras.',
  refresh: 'Actualizar',
  addAgent: 'Agregar agente',
  gatewayWarning:
    'El Gateway no está activo. Los cambios en los agentes o canales pueden tardar en aplicarse.',
  defaultBadge: 'predeterminado',
  inherited: 'heredado',
  none: 'ninguno',
  noModel: 'sin configurar',
  modelLine: 'Modelo: {{model}}{{suffix}}',
  channelsLine: 'Canales: {{channels}}',
  deleteAgent: 'Eliminar agente',
  settings: 'Configuración',
  creating: 'Creando...',
  createDialog: {
    title: 'Agregar agente',
    description:
      'Escribe un nombre para crear el agente. Puede heredar los archivos de instrucciones y la autenticación del agente principal.',
    nameLabel: 'Nombre del agente',
    namePlaceholder: 'Ayudante de programación',
    inheritWorkspaceLabel: 'Heredar espacio de trabajo',
    inheritWorkspaceDescription:
      'Copia los archivos de instrucciones (SOUL.md, AGENTS.md) del agente principal.',
  },
  deleteDialog: {
    title: '¿Eliminar agente?',
    message:
      '"{{name}}" se eliminará de Kelvane de forma permanente, junto con el espacio de trabajo, el entorno de ejecución y las sesiones que Kelvane gestiona para él.',
  },
  settingsDialog: {
    title: 'Configuración de {{name}}',
    description: 'Cambia el nombre del agente y consulta los canales que tiene asociados.',
    nameLabel: 'Nombre del agente',
    agentIdLabel: 'ID del agente',
    modelLabel: 'Modelo',
    modelProviderLabel: 'Proveedor',
    modelProviderEmpty:
      'No hay cuentas de proveedor configuradas. Añade una en Configuración → Proveedores de IA.',
    modelIdPlaceholder: 'model-id',
    modelOverrideLabel: 'Reemplazar modelo',
    modelOverridePlaceholder: 'proveedor/modelo (ej. openrouter/openai/gpt-5.4)',
    saveModelOverride: 'Guardar',
    mainAccount: 'Cuenta principal',
    channelsTitle: 'Canales',
    channelsDescription:
      'Esta lista es de solo lectura. Gestiona las cuentas de los canales y sus agentes en la página Canales.',
    noChannels: 'Este agente aún no tiene canales asignados.',
    channelsManagedInChannels:
      'Este agente está asociado a tipos de canal. Elige en la página Canales qué cuentas atiende.',
  },
  removeChannelDialog: {
    title: '¿Eliminar canal?',
    message: '¿Eliminar {{name}} de Kelvane? Se borrará la configuración actual del canal.',
  },
  toast: {
    agentCreated: 'Agente creado',
    agentCreateFailed: 'Error al crear el agente: {{error}}',
    agentUpdated: 'Agente actualizado',
    agentUpdateFailed: 'Error al actualizar el agente: {{error}}',
    agentDeleted: 'Agente eliminado',
    agentDeleteFailed: 'Error al eliminar el agente: {{error}}',
    agentModelIdRequired: 'Escribe el ID del modelo',
    agentModelUpdateFailed: 'Error al actualizar el modelo del agente: {{error}}',
    agentModelResetFailed: 'Error al restablecer el modelo del agente: {{error}}',
    channelAssignFailed: 'Error al asignar el canal: {{error}}',
    channelRemoveFailed: 'Error al quitar el canal: {{error}}',
  },
}
