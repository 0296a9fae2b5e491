import { RefreshCw } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { takeFocus } from '../../base/components/take-focus'
import { useLifetime } from '../../base/components/use-lifetime'
import { FormDialog } from '../../base/dialogs/FormDialog'
import { DialogButton } from '../../base/dialogs/ModalDialog'
import { errorWords } from '../../base/host/error-words'
import { callRoute } from '../../base/host/host-api'
import { subscribeHostEvent } from '../../base/host/host-events'
import { tellOutcome } from '../../base/tell-outcome'
import { channelDisplayName } from '../channel-meta'
import { useAccountId, type OpenedAccount } from './account-id'
import { ChannelGuide } from './ChannelGuide'
import { useChannelsStore } from './channels-store'

const WHATSAPP = 'whatsapp'

/** Connects WhatsApp by a QR code that the user scans with the phone. */
export function WhatsAppDialog({ account, onClose }: { account: OpenedAccount; onClose: () => void }) {
  const { t } = useTranslation('channels')
  const name = channelDisplayName(WHATSAPP)
  const { accountId = 'default', isUsable, field: idField } = useAccountId(account)
  const life = useLifetime()
  const [starting, setStarting] = useState(false)
  /** The picture of the code, a PNG in Base64. */
  const [qrCode, setQrCode] = useState<string>()

  const fail = (text: string) => {
    toast.error(text)
    setQrCode(undefined)
    setStarting(false)
  }
  /** The code that is on the screen stays there until the next one arrives. */
  const start = async () => {
    setStarting(true)
    try {
      await callRoute('POST', '/api/channels/whatsapp/start', { accountId })
    } catch (error) {
      fail(t('toast.configFailed', { error: errorWords(error) }))
    }
  }
  const finish = useEffectEvent(async (pairedId: string) => {
    const work = useChannelsStore.getState().saveAccount(WHATSAPP, { enabled: true }, pairedId)
    const failed = (error: string) => t('toast.configFailed', { error })
    const isDone = await tellOutcome(work, t('toast.whatsappConnected'), failed)
    if (life.aborted) return
    if (isDone) onClose()
    else setStarting(false)
  })
  const onError = useEffectEvent((error: unknown) =>
    fail(t('toast.whatsappFailed', { error: errorWords(error) })),
  )

  useEffect(() => {
    const subscriptions = [
      subscribeHostEvent<{ qr: string }>('channel:whatsapp-qr', ({ qr }) => setQrCode(qr)),
      subscribeHostEvent<{ accountId: string }>(
        'channel:whatsapp-success',
        paired => void finish(paired.accountId),
      ),
      subscribeHostEvent('channel:whatsapp-error', onError),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
      callRoute('POST', '/api/channels/whatsapp/cancel').catch(() => undefined)
    }
  }, [])

  return (
    <FormDialog
      title={t('dialog.configureTitle', { name })}
      description={t(`meta.${WHATSAPP}.description`)}
      onSubmit={() => void start()}
      onClose={onClose}
      buttons={
        !qrCode && (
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
      {qrCode ? (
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
