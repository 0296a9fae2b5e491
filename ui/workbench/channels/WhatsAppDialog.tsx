import { RefreshCw } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { takeFocus } from '../../base/components/take-focus'
import { useLifetime } from '../../base/components/use-lifetime'
import { WaitingLine } from '../../base/components/Waiting'
import { FormDialog } from '../../base/dialogs/FormDialog'
import { DialogButton } from '../../base/dialogs/ModalDialog'
import { errorWords } from '../../base/host/error-words'
import { callRoute } from '../../base/host/host-api'
import { subscribeHostEvent } from '../../base/host/host-events'
import { channelDisplayName } from '../channel-meta'
import { useAccountId, type OpenedAccount } from './account-id'
import { ChannelGuide } from './ChannelGuide'

const WHATSAPP = 'whatsapp'

interface Phone {
  accountId: string
}

const cancel = () => void callRoute('POST /api/channels/whatsapp/cancel').catch(() => undefined)

/**
 * Connects WhatsApp by a QR code that the user scans with the phone. Once the code is scanned, closing the dialog
 * cancels nothing any more: `usePairedPhones` tells how the pairing has ended.
 */
export function WhatsAppDialog({ account, onClose }: { account: OpenedAccount; onClose: () => void }) {
  const { t } = useTranslation('channels')
  const name = channelDisplayName(WHATSAPP)
  const { accountId = 'default', isUsable, field: idField } = useAccountId(account)
  const life = useLifetime()
  const [starting, setStarting] = useState(false)
  /** The picture of the code, a PNG in Base64. */
  const [qrCode, setQrCode] = useState<string>()
  const [isScanned, setScanned] = useState(false)

  const startAgain = () => {
    setQrCode(undefined)
    setScanned(false)
    setStarting(false)
  }
  /** The code that is on the screen stays there until the next one arrives. */
  const start = async () => {
    setStarting(true)
    try {
      await callRoute('POST /api/channels/whatsapp/start', { body: { accountId } })
      // The cancellation at the closing may have overtaken the start.
      if (life.aborted) cancel()
    } catch (error) {
      toast.error(t('toast.configFailed', { error: errorWords(error) }))
      startAgain()
    }
  }
  // The phone of another account may still be connecting, whose dialog is closed.
  const onScanned = useEffectEvent((phone: Phone) => phone.accountId === accountId && setScanned(true))
  const onConnected = useEffectEvent((phone: Phone) => phone.accountId === accountId && onClose())

  useEffect(() => {
    const subscriptions = [
      subscribeHostEvent<{ qr: string }>('channel:whatsapp-qr', ({ qr }) => setQrCode(qr)),
      subscribeHostEvent<Phone>('channel:whatsapp-scanned', phone => onScanned(phone)),
      subscribeHostEvent<Phone>('channel:whatsapp-success', phone => onConnected(phone)),
      subscribeHostEvent('channel:whatsapp-error', startAgain),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
      cancel()
    }
  }, [])

  return (
    <FormDialog
      title={t('dialog.configureTitle', { name })}
      description={t(`meta.${WHATSAPP}.description`)}
      onSubmit={() => void start()}
      onClose={onClose}
      buttons={
        !qrCode &&
        !isScanned && (
          <DialogButton
            type="submit"
            busy={starting}
            busyText={t('dialog.generatingQR')}
            disabled={!isUsable}
          >
            {t('dialog.generateQRCode')}
          </DialogButton>
        )
      }
    >
      {isScanned ? (
        <WaitingLine>{t('toast.channelConnecting', { name })}</WaitingLine>
      ) : qrCode ? (
        <div className="qr-code">
          <img src={`data:image/png;base64,${qrCode}`} alt={t('dialog.qrPicture')} />
          <p>{t('dialog.scanQR', { name })}</p>
          <Button ref={takeFocus} variant="secondary" icon={RefreshCw} onClick={() => void start()}>
            {t('dialog.refreshCode')}
          </Button>
        </div>
      ) : (
        <>
          <ChannelGuide channelType={WHATSAPP} />
          <fieldset className="contents" disabled={starting}>
            {idField}
          </fieldset>
        </>
      )}
    </FormDialog>
  )
}
