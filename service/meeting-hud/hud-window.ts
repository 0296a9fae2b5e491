import { BrowserWindow, screen, type Display, type Point, type Size, type WebContents } from 'electron'
import { HUD_PATH, type MeetingHudState } from '#contract/meeting-hud'
import { logger } from '../core/logger'
import { DEVELOPMENT_SERVER, getUiUrl, keepPageInPlace, UI_WEB_PREFERENCES } from '../core/ui-window'
import { push } from '../core/request-channel'
import {
  clampPointToWorkArea,
  computeDefaultHudPosition,
  getHudCreateWindowBounds,
  getHudPresetContentSize,
  isHudLiveTranscriptSubscribed,
} from './hud-geometry'
import { getSavedHudState, saveHudState } from './hud-placement'

/** How long a new window waits for its page to say how large it is. */
const HUD_REVEAL_FALLBACK_MS = 2000

/** On Windows the lower levels lie below the taskbar, and so below a call that fills the screen. */
const LEVEL = process.platform === 'win32' ? 'screen-saver' : 'floating'

/** The floating meeting window. It appears once its page has measured itself. */
export class HudWindow {
  /** Whether the page has a list open, which has to close when the window loses the focus. */
  isPickerOpen = false
  private readonly window: BrowserWindow
  private isSized = false
  /** Where the window belongs, even while it is too large for that place. */
  private home: Point = { x: 0, y: 0 }
  /** Where we have put the window ourselves. */
  private placed: Point = { x: 0, y: 0 }
  private readonly fallback: NodeJS.Timeout

  constructor(
    /** The main window: the floating one appears on the same display. */
    private readonly anchor: BrowserWindow,
    state: MeetingHudState | undefined,
    private readonly owner: {
      /** Asked before a new window is shown. */
      mayAppear: () => boolean
      closed: () => void
    },
  ) {
    this.window = new BrowserWindow({
      ...getHudCreateWindowBounds(state),
      show: false,
      frame: false,
      transparent: true,
      backgroundColor: '#00000000',
      resizable: false,
      maximizable: false,
      minimizable: false,
      fullscreenable: false,
      skipTaskbar: true,
      hasShadow: false,
      alwaysOnTop: true,
      hiddenInMissionControl: true,
      // Otherwise a first click on a button would only bring the window forward on macOS.
      acceptFirstMouse: true,
      // macOS shows no other kind of window above a call that fills the screen.
      ...(process.platform === 'darwin' && { type: 'panel' }),
      webPreferences: UI_WEB_PREFERENCES,
    })
    attempt('setAlwaysOnTop', () => this.window.setAlwaysOnTop(true, LEVEL))
    keepPageInPlace(this.window)
    this.window.on('blur', () => {
      if (this.isPickerOpen) push(this.window, 'meeting-hud-dismiss-pickers')
    })
    this.window.on('move', () => {
      if (this.noticeDrag()) saveHudState(this.home)
      this.tellRoom()
    })
    this.window.once('ready-to-show', () => this.tryReveal())
    this.window.once('closed', () => {
      clearTimeout(this.fallback)
      this.owner.closed()
    })
    if (isHudLiveTranscriptSubscribed(state)) this.presetContentSize(true)
    this.position()

    this.window.loadURL(getMeetingHudLoadUrl()).catch((error: unknown) => {
      if (!this.window.isDestroyed()) logger.error('[meetingHud] loadURL failed', error)
    })
    this.fallback = setTimeout(() => {
      logger.warn('[meetingHud] reveal fallback: setContentSize timeout, showing at current bounds')
      this.isSized = true
      this.tryReveal()
    }, HUD_REVEAL_FALLBACK_MS)
  }

  showsPage = (page: WebContents): boolean => page === this.window.webContents

  show(): void {
    clearTimeout(this.fallback)
    this.position()
    this.window.show()
    this.window.focus()
  }

  /** Shows a new window, unless its page hasn't measured itself yet or its owner doesn't want it to appear. */
  tryReveal(): void {
    if (!this.window.isVisible() && this.isSized && this.owner.mayAppear()) this.show()
  }

  tell(state: MeetingHudState): void {
    this.tellRoom()
    push(this.window, 'meeting-hud-state', state)
  }

  /** The user can enlarge the page, and move the window to a smaller screen. */
  private tellRoom(): void {
    const { workArea } = displayOf(this.window)
    push(
      this.window,
      'meeting-hud-room',
      Math.floor(workArea.width / this.window.webContents.getZoomFactor()),
    )
  }

  /** Makes room for a page that has measured itself, as much as the user has enlarged it. Returns whether that has worked. */
  setContentSize({ width, height }: Size): boolean {
    this.noticeDrag() // one that goes on may not have been reported yet
    const done = attempt('setContentSize', () => {
      const zoom = this.window.webContents.getZoomFactor()
      const size = { width: Math.ceil(width * zoom), height: Math.ceil(height * zoom) }
      this.place(size, displayOf(this.window))
    })
    this.tellRoom()
    if (done && !this.isSized) {
      this.isSized = true
      clearTimeout(this.fallback)
      this.tryReveal()
    }
    return done
  }

  /** Called when the small pill becomes the panel with the live transcript, or the other way round. */
  changeForm(subscribed: boolean): void {
    if (!this.window.isVisible()) this.presetContentSize(subscribed)
  }

  destroy(): void {
    this.window.destroy()
  }

  private presetContentSize(subscribed: boolean): void {
    const { width, height } = getHudPresetContentSize(subscribed)
    attempt('preset content size', () => this.window.setContentSize(width, height))
  }

  /** Returns whether the user has moved the window. Our own moves may be reported late, and a scaled screen rounds them. */
  private noticeDrag(): boolean {
    const { x, y } = this.window.getBounds()
    const isDragged = Math.hypot(x - this.placed.x, y - this.placed.y) >= 2
    if (isDragged) this.home = { x, y }
    return isDragged
  }

  /** Puts the window where the user has left it, else at the usual place, always on the main window's display. */
  private position(): void {
    const display = displayOf(this.anchor)
    const size = this.window.getBounds()
    this.home = getSavedHudState() ?? computeDefaultHudPosition(display, size)
    attempt('setBounds', () => this.place(size, display))
  }

  /** Gives the window this size, as near to its home as the display has room. It has no frame around its content. */
  private place({ width, height }: Size, { workArea }: Display): void {
    this.placed = clampPointToWorkArea(this.home, { width, height }, workArea)
    this.window.setBounds({ ...this.placed, width, height }, false)
  }
}

/** The display with the middle of this window. */
function displayOf(window: BrowserWindow): Display {
  const { x, y, width, height } = window.getBounds()
  return screen.getDisplayNearestPoint({ x: Math.round(x + width / 2), y: Math.round(y + height / 2) })
}

function getMeetingHudLoadUrl(): string {
  return `${DEVELOPMENT_SERVER ? `${DEVELOPMENT_SERVER.replace(/\/$/, '')}/` : getUiUrl()}#${HUD_PATH}`
}

/** Makes a change that some window systems refuse: the meeting must go on without it. */
function attempt(what: string, change: () => void): boolean {
  try {
    change()
    return true
  } catch (error) {
    logger.warn(`[meetingHud] ${what} failed`, { error: String(error) })
    return false
  }
}
