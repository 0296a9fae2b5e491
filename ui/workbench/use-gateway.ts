import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useGatewayStore } from '../base/stores/gateway-store'

export const useGatewayRunning = (): boolean => useGatewayStore(({ status }) => status.state === 'running')

/** Whether the gateway is about to run, without anybody's help. */
export const useGatewayComing = (): boolean =>
  useGatewayStore(({ status: { state } }) => state === 'starting' || state === 'reconnecting')

/** What stands in the place of things that only a running gateway can tell. Undefined while it runs. */
export function useGatewayNote(): string | undefined {
  const { t } = useTranslation()
  const isKnown = useGatewayStore(({ isInitialized }) => isInitialized)
  const isRunning = useGatewayRunning()
  const isComing = useGatewayComing()
  if (!isKnown || isRunning) return undefined
  return t(isComing ? 'gateway.starting' : 'gateway.warning')
}

/** A gateway that only restarts is back within this time. */
const RESTART_MS = 1500

/** Whether the gateway is down for longer than a restart takes. */
export function useGatewayDown(): boolean {
  const isRunning = useGatewayRunning()
  const [isDown, setIsDown] = useState(() => useGatewayStore.getState().isInitialized && !isRunning)
  useEffect(() => {
    if (isRunning) return
    const timer = setTimeout(() => setIsDown(true), RESTART_MS)
    return () => {
      clearTimeout(timer)
      setIsDown(false)
    }
  }, [isRunning])
  return isDown
}
