import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../../shell/cloud/auth-store'
import { Button } from '../../shell/components/Button'
import { Setting } from '../../shell/components/Page'
import { DEREGISTERED_FLAG_KEY, DeregisterResultCard } from '../../shell/dialogs/DeregisterResultCard'
import { DeregisterConfirmDialog } from './DeregisterConfirmDialog'
import { DeregisterVerifyDialog } from './DeregisterVerifyDialog'

/** The road from the button through both dialogs to the signed-out window. */
export function DeleteAccount() {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance.deregister' })
  const [step, setStep] = useState<'idle' | 'confirm' | 'verify' | 'success'>('idle')
  const cancel = () => setStep('idle')

  const tell = () => {
    // The sign-in screen looks for it. Any request may end the session now, before the user has read the card.
    sessionStorage.setItem(DEREGISTERED_FLAG_KEY, '1')
    setStep('success')
  }
  const leave = () => void useAuthStore.getState().logout({ skipServerLogout: true })

  return (
    <Setting danger title={t('title')}>
      <div className="setting-line">
        <p className="muted">{t('desc')}</p>
        <Button variant="danger-quiet" onClick={() => setStep('confirm')}>
          {t('apply')}
        </Button>
      </div>
      {step === 'confirm' && (
        <DeregisterConfirmDialog onCancel={cancel} onConfirm={() => setStep('verify')} />
      )}
      {step === 'verify' && <DeregisterVerifyDialog onCancel={cancel} onDeleted={tell} />}
      {step === 'success' && <DeregisterResultCard variant="success" onFinish={leave} />}
    </Setting>
  )
}
