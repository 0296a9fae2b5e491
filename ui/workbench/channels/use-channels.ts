import { useEffect } from 'react'
import { subscribeHostEvent } from '../../base/host/host-events'
import { damped } from '../damped'
import { useGatewayRunning } from '../use-gateway'
import { useChannelsStore } from './channels-store'

/** A connecting channel causes several events in a row, for which the list is loaded once. */
const PAUSE_MS = 2000
/** The gateway says nothing when an account connects, can't connect or loses its connection, so it is asked. */
const LOOK_MS = 5000
const reload = damped(() => useChannelsStore.getState().fetchChannels(), PAUSE_MS)

/** Every channel's accounts, kept up to date while the page is shown. */
export function useChannels() {
  const isRunning = useGatewayRunning()
  const store = useChannelsStore()
  const { channels, error, fetchChannels } = store
  const isWatched = isRunning && !error && channels.length > 0
  // Loaded again when the gateway has started, which knows more about the accounts than the configuration.
  useEffect(() => void fetchChannels(), [isRunning, fetchChannels])
  useEffect(() => {
    if (!isWatched) return
    const timer = setInterval(() => void reload(), LOOK_MS)
    return () => clearInterval(timer)
  }, [isWatched])
  useEffect(() => subscribeHostEvent('gateway:channel-status', () => void reload()), [])
  return store
}
