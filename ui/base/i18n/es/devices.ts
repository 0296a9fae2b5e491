import type { English, Translated } from '../translated'
import { languages } from './languages'
import { meetings } from './meetings'

/** The devices page and the pairing wizard. */
export const devices: Translated<English['common']['devices']> = {
  management: {
    footerPrivacy: 'Política de privacidad',
    footerTerms: 'Acuerdo de usuario',
    defaultDeviceName: 'Dispositivo de cámara',
    snLabel: 'SN',
    modelLabel: 'Modelo',
    detailTitle: 'Detalles del dispositivo',
    introLabel: 'Información del producto',
    productIntroDesc:
      'Cámara inteligente para reuniones y oficinas, con grabación en alta definición, funciones de IA para reuniones y gestión de permisos en el propio dispositivo. Las especificaciones exactas y las funciones definitivas son las que indica la documentación oficial del fabricante.',
    recordingStorage: 'Espacio de grabación',
  },
  bindStatus: {
    unbound: 'Sin vincular',
    bound: 'Vinculado',
    others: 'Dispositivo de otro',
  },
  activity: {
    inactive: 'Desconectado',
    active: 'Conectado',
  },
  myDevices: 'Mis dispositivos',
  addDevice: 'Añadir dispositivo',
  cameraCategory: 'AI Camera',
  deviceCount_one: '{{count}} dispositivo',
  deviceCount: '{{count}} dispositivos',
  unbind: 'Desvincular',
  empty: {
    title: 'No hay dispositivos vinculados',
    description: 'Conecta tu AI Camera por USB y vincúlala a tu cuenta para empezar a usar la aplicación',
    add: 'Añadir dispositivo',
  },
  dialog: {
    renameTitle: 'Renombrar dispositivo',
    deviceName: 'Nombre del dispositivo',
    deviceNamePlaceholder: 'ej. Sala 2',
    nameMaxLength: 'El nombre puede tener como máximo {{count}} caracteres',
    nameRequired: 'Escribe un nombre para el dispositivo',
    unbindTitle: '¿Confirmar desvinculación?',
    unbindMessage:
      'Si desvinculas este dispositivo de tu cuenta, no podrás grabar reuniones con él hasta que lo vincules de nuevo.',
    unbindConfirm: 'Confirmar',
  },
  toast: {
    renameFailed: 'Error al renombrar, inténtalo de nuevo más tarde',
    unbindFailed: 'Error al desvincular el dispositivo',
    unbindRecording: 'El dispositivo está grabando. Finaliza la grabación antes de desvincularlo.',
  },
  wizard: {
    stepSearch: 'Buscar dispositivo',
    stepSelect: 'Elegir dispositivo',
    stepPair: 'Vincular',
    stepDone: 'Listo',
    searchingTitle: 'Buscando dispositivos...',
    searchingHint: 'Buscando una AI Camera conectada por USB. Comprueba que esté conectada',
    searchingStatus: 'Buscando...',
    notFoundTitle: 'No se encontró ningún dispositivo',
    notFoundHint: 'No se detectó ninguna AI Camera conectada por USB. Comprueba lo siguiente:',
    notFoundTip1: '1. Asegúrate de que la AI Camera esté conectada al equipo por USB',
    notFoundTip2: '2. Prueba con otro puerto USB',
    notFoundTip3: '3. Comprueba que el cable USB funcione',
    research: 'Buscar de nuevo',
    foundTitle: 'Dispositivos encontrados',
    foundHint: 'Estos dispositivos están conectados por USB. Elige el que quieras vincular a tu cuenta',
    bind: 'Vincular',
    boundToOthers: 'Vinculado a otra cuenta',
    previous: 'Atrás',
    pairingTitle: 'Emparejando...',
    pairingHint: 'Emparejando con {{model}} (SN: {{sn}}). Al terminar, quedará vinculado a tu cuenta',
    pairingStatus: 'Estableciendo una conexión segura...',
    pairFailedTitle: 'Error al vincular',
    pairFailedHint:
      'El dispositivo no se pudo vincular a tu cuenta. Puede que se haya perdido la conexión o que el servidor no esté disponible',
    pairSuccessTitle: 'Vinculación correcta',
    pairSuccessHint: 'El dispositivo está vinculado a tu cuenta y aparece en la lista de dispositivos',
    closeNow: 'Cerrar ahora',
    autoCloseIn: 'Se cierra automáticamente en {{count}} s',
  },
  ipc: meetings,
  languageParen: languages,
}
