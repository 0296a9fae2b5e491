import { Check, Search, TriangleAlert, X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useStore } from 'zustand'
import { Button } from '../base/components/Button'
import { RoundSign } from '../base/components/Card'
import type { Icon } from '../base/components/icons'
import { useCountdown } from '../base/components/use-countdown'
import { WaitingLine } from '../base/components/Waiting'
import { DialogButton, DialogClose, DialogFooter, ModalDialog } from '../base/dialogs/ModalDialog'
import { withLabel } from '../base/i18n/with-label'
import { DevicePicture } from './DevicePicture'
import { createPairing, type Pairing } from './pairing'
import type { ScannedUsbDevice } from './usb-device-scan'

const WIZARD_AUTO_CLOSE_SECONDS = 5

const ADD_DEVICE_WIZARD_STEPS = ['stepSearch', 'stepSelect', 'stepPair', 'stepDone']
const POSITION: Record<Pairing['step'], number> = {
  searching: 0,
  'not-found': 0,
  select: 1,
  pairing: 2,
  'pair-failed': 2,
  success: 3,
}

/** Finds the plugged-in kit and binds it to the account, step by step. */
export function AddDeviceWizard({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation()
  const [pairing] = useState(createPairing)
  const { step, found, selected } = useStore(pairing.state)
  useEffect(() => pairing.start(), [pairing])

  const cancel = (
    <DialogButton variant="secondary" onClick={onClose}>
      {t('actions.cancel')}
    </DialogButton>
  )
  const back = (
    <Button variant="quiet" onClick={pairing.back}>
      {t('devices.wizard.previous')}
    </Button>
  )
  const searchAgain = (
    <DialogButton onClick={() => void pairing.search()}>{t('devices.wizard.research')}</DialogButton>
  )

  const screens: Record<Pairing['step'], () => ReactNode> = {
    searching: () => (
      <>
        <Message sign={Search} title="searchingTitle" hint="searchingHint">
          <WaitingLine>{t('devices.wizard.searchingStatus')}</WaitingLine>
        </Message>
        <DialogFooter>{cancel}</DialogFooter>
      </>
    ),
    'not-found': () => (
      <>
        <Message sign={TriangleAlert} tone="warning" title="notFoundTitle" hint="notFoundHint">
          <ul className="wizard-tips">
            {['notFoundTip1', 'notFoundTip2', 'notFoundTip3'].map(tip => (
              <li key={tip}>{t(`devices.wizard.${tip}`)}</li>
            ))}
          </ul>
        </Message>
        <DialogFooter>
          {cancel}
          {searchAgain}
        </DialogFooter>
      </>
    ),
    select: () => (
      <>
        <Message title="foundTitle" hint="foundHint">
          <ul className="wizard-found">
            {found.map(device => (
              <FoundDevice key={device.deviceSn} device={device} onBind={() => void pairing.bind(device)} />
            ))}
          </ul>
        </Message>
        <DialogFooter>
          {back}
          {cancel}
        </DialogFooter>
      </>
    ),
    pairing: () => (
      <>
        <Message
          picture={<DevicePicture url={selected?.imageUrl} className="wizard-device" />}
          title="pairingTitle"
          hint="pairingHint"
          values={{
            model: selected?.name || selected?.productId || t('devices.management.defaultDeviceName'),
            sn: selected?.deviceSn,
          }}
        >
          <WaitingLine>{t('devices.wizard.pairingStatus')}</WaitingLine>
        </Message>
        <DialogFooter>
          {back}
          {cancel}
        </DialogFooter>
      </>
    ),
    'pair-failed': () => (
      <>
        <Message sign={X} tone="danger" title="pairFailedTitle" hint="pairFailedHint" />
        <DialogFooter>
          {back}
          {searchAgain}
        </DialogFooter>
      </>
    ),
    success: () => (
      <Message sign={Check} tone="success" title="pairSuccessTitle" hint="pairSuccessHint">
        <Button onClick={onClose}>{t('devices.wizard.closeNow')}</Button>
        <AutoClose onEnd={onClose} />
      </Message>
    ),
  }
  return (
    <ModalDialog
      open
      cardClassName="wizard"
      overlayClassName="wizard-overlay"
      onEscape={step === 'pairing' ? undefined : onClose}
    >
      <div className="wizard-screen">
        <Steps current={POSITION[step]} />
        {screens[step]()}
        {step !== 'success' && <DialogClose onClick={onClose} />}
      </div>
    </ModalDialog>
  )
}

function Steps({ current }: { current: number }) {
  const { t } = useTranslation()
  return (
    <ol className="steps">
      {ADD_DEVICE_WIZARD_STEPS.map((name, index) => (
        <li
          key={name}
          data-done={index < current || undefined}
          aria-current={index === current ? 'step' : undefined}
        >
          <span className="step-mark">{index < current ? <Check className="icon" /> : index + 1}</span>
          {t(`devices.wizard.${name}`)}
        </li>
      ))}
    </ol>
  )
}

function Message({
  sign,
  tone,
  picture,
  title,
  hint,
  values,
  children,
}: {
  sign?: Icon
  tone?: 'warning' | 'danger' | 'success'
  picture?: ReactNode
  /** This and `hint` are keys of the wizard's texts. */
  title: string
  hint: string
  values?: Record<string, unknown>
  children?: ReactNode
}) {
  const { t } = useTranslation()
  return (
    <div className="wizard-body">
      {sign && <RoundSign icon={sign} tone={tone} />}
      {picture}
      <Dialog.Title className="empty-title" aria-live="polite">
        {t(`devices.wizard.${title}`)}
      </Dialog.Title>
      <Dialog.Description className="muted">{t(`devices.wizard.${hint}`, values)}</Dialog.Description>
      {children}
    </div>
  )
}

function FoundDevice({ device, onBind }: { device: ScannedUsbDevice; onBind: () => void }) {
  const { t } = useTranslation()
  const { name, deviceSn, imageUrl, bindState } = device
  return (
    <li className={bindState === 'unbound' ? 'is-free' : undefined}>
      <DevicePicture url={imageUrl} />
      <div className="spacer">
        <p className="row-title">{name || t('devices.management.defaultDeviceName')}</p>
        <p className="row-meta">{withLabel(t('devices.management.snLabel'), deviceSn)}</p>
      </div>
      {bindState === 'others' ? (
        <span className="muted">{t('devices.wizard.boundToOthers')}</span>
      ) : (
        <Button small disabled={bindState === 'bound'} onClick={onBind}>
          {t(bindState === 'bound' ? 'devices.bindStatus.bound' : 'devices.wizard.bind')}
        </Button>
      )}
    </li>
  )
}

function AutoClose({ onEnd }: { onEnd: () => void }) {
  const { t } = useTranslation()
  const [seconds] = useCountdown(WIZARD_AUTO_CLOSE_SECONDS)
  const end = useEffectEvent(onEnd)
  useEffect(() => {
    if (seconds === 0) end()
  }, [seconds])
  return <p className="row-meta">{t('devices.wizard.autoCloseIn', { count: seconds })}</p>
}
