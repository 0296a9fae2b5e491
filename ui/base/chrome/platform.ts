/** On macOS the system draws the window's buttons, and no title bar of ours is needed. */
export const IS_MAC = window.bridge?.platform === 'darwin'
export const IS_WINDOWS = window.bridge?.platform === 'win32'
