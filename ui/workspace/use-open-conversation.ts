import { useEffect } from 'react'
import { useDeviceStore } from '../base/cloud/device-store'
import { useNetworkOnline } from '../base/cloud/network'
import { openThread } from './conversation'
import { tellWork } from './task-run'
import { resolveWorkspaceDeviceSn } from './workspace-context'
import { workspace } from './workspace-state'

/** For the page: opens the conversation when it is shown, and again when there is a kit or a network. */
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
