import { renewableSignal } from '../base/renewable-signal'

/** Aborted when another conversation or another user takes the place of the present one. */
export const shownConversation = renewableSignal()

/** Aborted whenever the conversation moves on: a history that was asked for before is out of date then. */
export const shownHistory = renewableSignal()
