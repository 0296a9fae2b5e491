import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../../base/cloud/auth-store'
import { Button } from '../../base/components/Button'
import { Setting } from '../../base/components/Page'
import { DeregisterResultCard } from '../../base/dialogs/DeregisterResultCard'
import { DeregisterConfirmDialog } from './DeregisterConfirmDialog'
import { DeregisterVerifyDialog } from './DeregisterVerifyDialog'

/** Deletes the account: a button, two dialogs, the result, then the sign-out. */
export function DeleteAccount() {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance.deregister' })
  const [step, setStep] = useState<'idle' | 'confirm' | 'verify' | 'success'>('idle')
  const cancel = () => setStep('idle')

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
      {step === 'verify' && <DeregisterVerifyDialog onCancel={cancel} onDeleted={() => setStep('success')} />}
      {step === 'success' && <DeregisterResultCard variant="success" onFinish={leave} />}
    </Setting>
  )
}
