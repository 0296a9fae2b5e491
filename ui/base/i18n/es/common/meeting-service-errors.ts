import type { English, Translated } from '../../translated'

/** The meeting service's business codes. */
export const httpBizError: Translated<English['httpBizError']> = {
  1001: 'Parámetro no válido',
  1002: 'Error interno',
  1004: 'El servidor está ocupado',
  2001: 'Tu sesión no es válida. Vuelve a iniciar sesión.',
  2003: 'Sin permiso',
  3001: 'Reunión no encontrada',
  4003: 'La grabación no se subió por completo',
  6001: 'El resumen de la reunión ya existe o se está extrayendo',
  6002: 'Resumen de la reunión no encontrado',
  6003: 'La transcripción aún no está lista; no se puede extraer el resumen',
  7001: 'Cuota de almacenamiento superada',
  7103: 'No hay ninguna grabación disponible',
  7104: 'La reunión sigue en curso',
  7105: 'La transcripción que se va a traducir aún no está lista',
  7106: 'La transcripción está vacía; no se puede traducir',
}

/** The codes of the socket that a recording is sent over. */
export const recordWsBizError: Translated<English['recordWsBizError']> = {
  1001: 'Parámetro no válido (revisa la acción y el formato de audio)',
  1003: 'El servicio de grabación está ocupado. La grabación seguirá en un momento.',
  1004: 'El servidor está ocupado. Inténtelo más tarde.',
  2001: 'El token del dispositivo no es válido. Vuelve a vincular el dispositivo a tu cuenta, o actualiza e inténtalo de nuevo.',
  2003: 'No tienes permiso para acceder a esta reunión.',
  3001: 'Esta reunión ya no se puede grabar. Empieza una nueva.',
  3002: 'La operación falló (puede que la reunión no se pueda grabar en este estado).',
  4001: 'Error al grabar.',
  7001: 'Cuota de almacenamiento superada. No se puede crear la reunión.',
}

/** The codes of the socket that live transcription and translation come from. */
export const meetingWsBizError: Translated<English['meetingWsBizError']> = {
  1001: 'Parámetro no válido (revisa la acción de suscripción)',
  1002: 'Error interno. Inténtalo de nuevo más tarde.',
  1003: 'La operación falló. Inténtalo de nuevo.',
  2001: 'Error de autenticación. Comprueba tu sesión o vuelve a iniciarla.',
  3001: 'Reunión no encontrada',
  4002: 'Error al procesar el audio',
}
