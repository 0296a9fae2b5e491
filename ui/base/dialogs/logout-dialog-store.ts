import { create } from 'zustand'
import { addSessionSteps } from '../cloud/session-steps'

interface OpenState {
  open: boolean
  openDialog: () => void
  closeDialog: () => void
}

/** "Confirm Sign Out": opened by the account pages. */
export const useLogoutDialogStore = create<OpenState>()(set => ({
  open: false,
  openDialog: () => set({ open: true }),
  closeDialog: () => set({ open: false }),
}))
addSessionSteps({ signedOut: useLogoutDialogStore.getState().closeDialog })
