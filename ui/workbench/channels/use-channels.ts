import { useEffect } from 'react'
import { subscribeHostEvent } from '../../shell/host/host-events'
import { useGatewayStore } from '../../shell/stores/gateway-store'
import { useChannelsStore } from './channels-store'

/** When a channel connects, the gateway tells of it several times. */
const PAUSE_MS = 2000

/** Every channel's accounts, kept up to date while the page is shown. */
export function useChannels() {
  const isRunning = useGatewayStore(({ status }) => status.state === 'running')
  const store = useChannelsStore()
  const { fetchChannels } = store
  // Again when the gateway has started: it knows more of the accounts than the configuration.
  useEffect(() => void fetchChannels(), [isRunning, fetchChannels])
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let missed = false
    const load = () => {
      missed = timer !== undefined
      if (missed) return
      void fetchChannels()
      timer = setTimeout(() => {
        timer = undefined
        if (missed) load()
      }, PAUSE_MS)
    }
    const unsubscribe = subscribeHostEvent('gateway:channel-status', load)
    return () => {
      unsubscribe()
      clearTimeout(timer)
    }
  }, [fetchChannels])
  return store
}
