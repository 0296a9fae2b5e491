import { create } from 'zustand'
import { addSessionSteps } from '../cloud/session-steps'

interface OpenState {
  open: boolean
  openDialog: () => void
  closeDialog: () => void
}

function createDialogStore() {
  const useDialogStore = create<OpenState>()(set => ({
    open: false,
    openDialog: () => set({ open: true }),
    closeDialog: () => set({ open: false }),
  }))
  addSessionSteps({ signedOut: useDialogStore.getState().closeDialog })
  return useDialogStore
}

/** "Confirm Sign Out": opened by the account pages. */
export const useLogoutDialogStore = createDialogStore()

/** "A meeting is being recorded": opened when the window is about to close, or the application to end. */
export const useMeetingExitDialogStore = createDialogStore()
