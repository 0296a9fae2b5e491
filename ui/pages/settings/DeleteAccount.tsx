import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../../base/cloud/auth-store'
import { Button } from '../../base/components/Button'
import { Setting } from '../../base/components/Page'
import { DeregisterConfirmDialog } from './DeregisterConfirmDialog'
import { DeregisterVerifyDialog } from './DeregisterVerifyDialog'

/** Deletes the account: a button and two dialogs. `App` shows the result over any page. */
export function DeleteAccount() {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance.deregister' })
  const [step, setStep] = useState<'idle' | 'confirm' | 'verify'>('idle')
  const isDeleting = useAuthStore(state => state.deletion.is === 'asked')
  const close = () => setStep('idle')

  return (
    <Setting danger title={t('title')}>
      <div className="setting-line">
        <p className="muted">{t('desc')}</p>
        <Button
          variant="danger-quiet"
          busy={isDeleting}
          busyText={t('verify.submitting')}
          onClick={() => setStep('confirm')}
        >
          {t('apply')}
        </Button>
      </div>
      {step === 'confirm' && <DeregisterConfirmDialog onCancel={close} onConfirm={() => setStep('verify')} />}
      {step === 'verify' && <DeregisterVerifyDialog onClose={close} />}
    </Setting>
  )
}
