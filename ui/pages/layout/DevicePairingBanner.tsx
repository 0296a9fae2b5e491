/*
 * Shows one pending pairing request at a time and passes the user's decision to the gateway store.
 * The store's list drives it: the id kept here holds a request in view until it leaves the list,
 * then the first remaining one follows. While a decision runs, its button is busy and the other is
 * disabled. One table, keyed by decision, supplies the texts and looks of both.
 */
import { MonitorSmartphone } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Alert } from '../../base/components/Alert'
import { Button } from '../../base/components/Button'
import type { DevicePairingRequest } from '../../base/stores/device-pairing'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { tellOutcome } from '../../base/tell-outcome'

/** Texts for each decision, by their keys in the dictionary. */
const DECISIONS = {
  reject: { running: 'rejecting', done: 'rejected', failed: 'rejectFailed', variant: 'secondary' },
  approve: { running: 'approving', done: 'approved', failed: 'approveFailed', variant: 'primary' },
} as const
type Decision = keyof typeof DECISIONS

/** Asks the user about each device that wants to be paired with the gateway. */
export function DevicePairingBanner() {
  const { t } = useTranslation('common', { keyPrefix: 'gateway.devicePairing' })
  const pending = useGatewayStore(state => state.pendingDevicePairings)
  const { approveDevicePairing: approve, rejectDevicePairing: reject } = useGatewayStore.getState()
  const [shownId, setShownId] = useState<string>()
  const [running, setRunning] = useState<Decision>()
  // A later request waits: it must not take this one's place just when the user presses "Approve".
  const request = pending.find(({ requestId }) => requestId === shownId) ?? pending[0]
  // Setting state while rendering makes React render again at once. The ids then agree, so it
  // settles, also for an empty list, where both are undefined. With "a" shown, a list of "b", "a"
  // keeps "a"; once "a" is gone, "b" is shown. Hooks must stay above the early return that
  // follows.
  if (request?.requestId !== shownId) setShownId(request?.requestId)
  if (!request) return null

  const decide = async (decision: Decision) => {
    const { done, failed } = DECISIONS[decision]
    setRunning(decision)
    // `request` belongs to the render in which the button was pressed, so a change of the list
    // during the wait can't turn the decision to another device.
    await tellOutcome({ approve, reject }[decision](request.requestId), t(done), error =>
      t(failed, { error }),
    )
    setRunning(undefined)
  }
  const buttons = (['reject', 'approve'] as const).map(decision => (
    <Button
      key={decision}
      small
      variant={DECISIONS[decision].variant}
      busy={running === decision}
      busyText={t(DECISIONS[decision].running)}
      disabled={running !== undefined && running !== decision}
      // The second half of a double click would decide about the next device.
      onClick={({ detail }) => detail < 2 && void decide(decision)}
    >
      {t(decision)}
    </Button>
  ))
  // A single request adds nothing to the title; from two on, their number follows it.
  const count = pending.length > 1 ? t('pendingCount', { count: pending.length }) : ''
  const device = request.displayName || request.deviceId
  const scopes = request.scopes?.join(', ') || t('defaultScopes')
  return (
    <div className="pairing-banner">
      <Alert icon={MonitorSmartphone} title={t('title') + count} actions={buttons}>
        <p>{t(reasonOf(request))}</p>
        <p>{t('deviceInfo', { device, scopes })}</p>
      </Alert>
    </div>
  )
}

function reasonOf({ isRepair, clientId, clientMode }: DevicePairingRequest): string {
  // A first pairing gets this text whatever its client. For a repair, both the id and the mode
  // must match to count as the local device.
  if (!isRepair) return 'waitingApproval'
  return clientId === 'gateway-client' && clientMode === 'backend'
    ? 'repairLocalDevice'
    : 'repairPairedDevice'
}
