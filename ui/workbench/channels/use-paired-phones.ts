import { useEffect, useEffectEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { errorWords } from '../../base/host/error-words'
import { subscribeHostEvent } from '../../base/host/host-events'
import { useChannelsStore } from './channels-store'

/** Tells how the pairing of a WhatsApp phone has ended, and shows the new account. */
export function usePairedPhones(): void {
  const { t } = useTranslation('channels')
  const onConnected = useEffectEvent(() => {
    toast.success(t('toast.whatsappConnected'))
    void useChannelsStore.getState().takeUpAccount('whatsapp')
  })
  const onFailed = useEffectEvent((error: unknown) =>
    toast.error(t('toast.whatsappFailed', { error: errorWords(error) })),
  )
  useEffect(() => {
    const subscriptions = [
      subscribeHostEvent('channel:whatsapp-success', () => onConnected()),
      subscribeHostEvent('channel:whatsapp-error', error => onFailed(error)),
    ]
    return () => subscriptions.forEach(unsubscribe => unsubscribe())
  }, [])
}
