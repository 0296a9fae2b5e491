import { useEffect } from 'react'
import { useDeviceStore } from '../base/cloud/device-store'
import { useNetworkOnline } from '../base/cloud/network'
import { openThread } from './conversation'
import { tellWork } from './task-run'
import { resolveWorkspaceDeviceSn } from './workspace-context'
import { workspace } from './workspace-state'

/** Opens the conversation when the page is shown, and again when there is another kit or the network is back. */
export function useOpenConversation(): void {
  const deviceSn = useDeviceStore(resolveWorkspaceDeviceSn)
  const listState = useDeviceStore(state => state.boundListState)
  const online = useNetworkOnline()
  useEffect(() => {
    if (!online) tellWork({ is: 'offline' })
    // Without a network the first try fails, and the page says so.
    if (online || workspace.getState().historyLoading) void openThread()
  }, [deviceSn, listState, online])
}
