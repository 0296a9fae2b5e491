import { ipcMain, type BrowserWindow, type WebContents } from 'electron'
import type { Requests } from '#contract/channels'
import { readMeetingHudAction, readMeetingHudState, type MeetingHudState } from '#contract/meeting-hud'
import { bringForward } from '../core/bring-forward'
import { withoutFullScreen } from '../core/full-screen'
import { isQuitting } from '../core/quitting'
import { handleFrom, push } from '../core/request-channel'
import { isHudLiveTranscriptSubscribed, readHudContentSize } from './hud-geometry'
import { HudWindow } from './hud-window'

const DONE = { ok: true } as const
const REFUSED = { ok: false } as const

/** On Wayland a program can't find out whether its window is minimised. */
const KNOWS_MINIMIZED = process.env.XDG_SESSION_TYPE !== 'wayland'

/** Lets a main window show the floating meeting window. The handlers of an earlier main window are replaced. */
export function registerMeetingHudHandlers(
  mainWindow: BrowserWindow,
): Pick<MeetingHud, 'isMeetingSessionActive'> {
  const hud = new MeetingHud(mainWindow)

  registerMeetingHudIpcHandler('meetingHud:setVisible', (_sender, visible) => {
    if (visible) hud.enterCompactMode()
    else hud.hide()
    return DONE
  })
  registerMeetingHudIpcHandler('meetingHud:setOverlayVisible', (_sender, visible) => {
    if (visible) hud.enterOverlayMode()
    else hud.exitOverlayMode()
    return DONE
  })
  registerMeetingHudIpcHandler('meetingHud:enterCompactMode', () => {
    if (!hud.isMeetingSessionActive()) return { ...REFUSED, reason: 'no-active-meeting' } as const
    hud.enterCompactMode()
    return DONE
  })
  registerMeetingHudIpcHandler('meetingHud:exitCompactMode', () => {
    hud.exitCompactMode()
    return DONE
  })
  registerMeetingHudIpcHandler('meetingHud:syncState', (_sender, told) => {
    const state = readMeetingHudState(told)
    if (state) hud.syncState(state)
    return { ok: state !== undefined }
  })

  // The following requests are accepted only from the floating window's own page.
  registerMeetingHudIpcHandler('meetingHud:setPickerOpen', (sender, open) => {
    const window = hud.windowOf(sender)
    if (!window) return REFUSED
    window.isPickerOpen = Boolean(open)
    // The page sends its first report when it has begun to listen, and then needs the present state.
    hud.tellState()
    return DONE
  })
  registerMeetingHudIpcHandler('meetingHud:setContentSize', (sender, wanted) => {
    const size = readHudContentSize(wanted)
    return { ok: size !== undefined && hud.windowOf(sender)?.setContentSize(size) === true }
  })
  registerMeetingHudIpcHandler('meetingHud:userAction', (sender, text) => {
    const action = readMeetingHudAction(text)
    if (!action || !hud.windowOf(sender)) return REFUSED
    if (action.name === 'expand') hud.exitCompactMode()
    if (action.name === 'end') hud.endMeeting()
    push(mainWindow, 'meeting-hud-action', text)
    return DONE
  })
  return hud
}

function registerMeetingHudIpcHandler<C extends keyof Requests>(
  channel: C,
  handler: (sender: WebContents, ...args: Parameters<Requests[C]>) => ReturnType<Requests[C]>,
): void {
  ipcMain.removeHandler(channel)
  handleFrom(channel, handler)
}

/**
 * How the main window and the floating one depend on each other. "compact": the main window was minimised for the
 * floating one and comes back after it. "overlay": the floating one stays, whatever the main window does.
 */
type Mode = 'free' | 'compact' | 'overlay'

class MeetingHud {
  private window: HudWindow | undefined
  private state: MeetingHudState | undefined
  private mode: Mode = 'free'

  constructor(private readonly mainWindow: BrowserWindow) {
    mainWindow.on('minimize', () => this.window?.tryReveal())
    mainWindow.on('restore', () => this.giveWay())
    // On Windows this comes in place of "restore" when a full-screen window returns from the taskbar.
    mainWindow.on('enter-full-screen', () => {
      if (!mainWindow.isMinimized()) this.giveWay()
    })
    mainWindow.on('show', () => {
      if (!mainWindow.isMinimized() && this.mode !== 'compact') this.giveWay()
    })
    mainWindow.once('closed', () => this.close())
  }

  isMeetingSessionActive = (): boolean => this.state?.active === true

  /** The floating window, if the request comes from its page. */
  windowOf(sender: WebContents): HudWindow | undefined {
    return this.window?.showsPage(sender) ? this.window : undefined
  }

  enterCompactMode(): void {
    const { mainWindow } = this
    if (this.mode === 'overlay') this.mode = 'free'
    this.showWindow()
    this.tellChromeMode(true, true)
    if (this.mode === 'compact' || mainWindow.isMinimized()) return
    this.mode = 'compact'
    withoutFullScreen(mainWindow, () => {
      if (this.mode === 'compact') mainWindow.minimize()
    })
  }

  exitCompactMode(): void {
    this.close()
    this.tellChromeMode(false, false)
    this.restoreMainWindow()
  }

  enterOverlayMode(): void {
    const wasCompact = this.mode === 'compact'
    // The mode is set first: otherwise the main window's return would close the floating one.
    this.mode = 'overlay'
    if (wasCompact) bringForward(this.mainWindow)
    this.showWindow()
    this.tellChromeMode(true, false)
  }

  /** Closes the floating window and leaves the main window as it is. */
  exitOverlayMode(): void {
    if (this.mode === 'overlay') this.mode = 'free'
    this.close()
    this.tellChromeMode(false, false)
  }

  hide(): void {
    this.exitOverlayMode()
    if (this.mode === 'compact') this.restoreMainWindow()
  }

  /** Called when the user ends the meeting in the floating window: the main window comes back and does the rest. */
  endMeeting(): void {
    this.close()
    this.tellChromeMode(false, this.mode === 'compact')
    this.restoreMainWindow()
  }

  syncState(state: MeetingHudState): void {
    const before = this.state
    this.state = state
    if (state.active !== before?.active) {
      // The main window records the meeting, also while nobody sees it.
      this.mainWindow.webContents.setBackgroundThrottling(!state.active)
    }
    if (!state.active) {
      if (this.mode === 'overlay') this.mode = 'free'
      return this.close()
    }
    const subscribed = isHudLiveTranscriptSubscribed(state)
    if (subscribed !== isHudLiveTranscriptSubscribed(before)) this.window?.changeForm(subscribed)
    this.tellState()
  }

  tellState(): void {
    if (this.state) this.window?.tell(this.state)
  }

  private showWindow(): void {
    if (this.window) {
      this.window.show()
      return this.tellState()
    }
    const window = new HudWindow(this.mainWindow, this.state, {
      mayAppear: () => this.mode !== 'compact' || this.mainWindow.isMinimized() || !KNOWS_MINIMIZED,
      // The user can close the floating window by the system's own means. The main window then has to come back, since
      // nobody could find a meeting without any window.
      closed: () => {
        if (this.window !== window) return
        this.window = undefined
        if (!isQuitting()) this.hide()
      },
    })
    this.window = window
  }

  private close(): void {
    const { window } = this
    this.window = undefined
    window?.destroy()
  }

  /** Closes the floating window when the user has brought the main window back, which shows the same and more. */
  private giveWay(): void {
    if (this.mode === 'overlay' || !this.window) return
    this.mode = 'free'
    this.close()
    this.tellChromeMode(false, false)
  }

  private restoreMainWindow(): void {
    this.mode = 'free'
    bringForward(this.mainWindow)
  }

  private tellChromeMode(hudWindowVisible: boolean, hudCompactMode: boolean): void {
    push(this.mainWindow, 'meeting-hud-chrome-mode', { hudWindowVisible, hudCompactMode })
  }
}
