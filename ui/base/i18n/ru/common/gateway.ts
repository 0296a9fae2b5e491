import type { English, Translated } from '../../translated'

/** The gateway's notices and the device-pairing banner. */
export const gateway: Translated<English['gateway']> = {
  interrupted: {
    stopped:
      'Ответ остановлен: шлюз отключился или был остановлен. Продолжите, как только он снова заработает.',
    stoppedByUser: 'Ответ остановлен: вы остановили шлюз.',
    failed: 'Ответ прерван: сбой шлюза{{reason}}. Повторите попытку позже.',
    connectionFailed: 'Ответ прерван: сбой подключения к шлюзу{{reason}}. Повторите попытку позже.',
    restartFailed: 'Ответ прерван: не удалось перезапустить шлюз{{reason}}.',
    stopFailed: 'Ответ прерван: не удалось остановить шлюз{{reason}}.',
    reason: ' ({{reason}})',
  },
  notRunning: 'Шлюз не запущен',
  devicePairing: {
    repairLocalDevice: 'Чтобы выдавать разрешения инструментам, подтвердите этот компьютер ещё раз.',
    repairPairedDevice: 'Это устройство уже было сопряжено. Подтвердите его ещё раз, чтобы продолжить.',
    waitingApproval: 'Сопряжение с устройством ожидает вашего подтверждения…',
    defaultScopes: 'по умолчанию',
    title: 'Подтвердите сопряжение',
    pendingCount: ' (в ожидании: {{count}})',
    deviceInfo: 'Устройство: {{device}} · Разрешения: {{scopes}}',
    approved: 'Сопряжение подтверждено',
    approveFailed: 'Не удалось подтвердить сопряжение: {{error}}',
    rejected: 'Сопряжение отклонено',
    rejectFailed: 'Не удалось отклонить сопряжение: {{error}}',
    reject: 'Отклонить',
    rejecting: 'Отклонение…',
    approve: 'Подтвердить',
    approving: 'Подтверждение…',
  },
  warning: 'Шлюз не запущен.',
  starting: 'Шлюз запускается…',
  notRunningDesc: 'Запустите шлюз, чтобы пользоваться этой страницей.',
}
