/** The route of the floating recording window, which loads the same page. */
export const HUD_PATH = '/meeting-hud'
