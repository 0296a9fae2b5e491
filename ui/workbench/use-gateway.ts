import { useEffect, useState } from 'react'
import { useGatewayStore } from '../base/stores/gateway-store'

export const useGatewayRunning = (): boolean => useGatewayStore(({ status }) => status.state === 'running')

/** Whether the gateway is about to run, without anybody's help. */
export const useGatewayComing = (): boolean =>
  useGatewayStore(({ status: { state } }) => state === 'starting' || state === 'reconnecting')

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
