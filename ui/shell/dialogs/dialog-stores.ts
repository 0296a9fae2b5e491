import { create } from 'zustand'

interface OpenState {
  open: boolean
  openDialog: () => void
  closeDialog: () => void
}

const createDialogStore = () =>
  create<OpenState>()(set => ({
    open: false,
    openDialog: () => set({ open: true }),
    closeDialog: () => set({ open: false }),
  }))

/** "Confirm Sign Out": opened by the account pages. */
export const useLogoutDialogStore = createDialogStore()

/** "A meeting is being recorded": opened when the window is about to close. */
export const useMeetingExitDialogStore = createDialogStore()
