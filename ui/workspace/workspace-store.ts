import { create } from 'zustand'
import { initialState, type WorkspaceStore } from './workspace-state'

/** One conversation with the cloud's workspace service, as the page shows it. */
export const useMeetingWorkspaceStore = create<WorkspaceStore>()(() => initialState as WorkspaceStore)
