import { BrowserWindow } from './browser-window'
import { kitStandin } from './kit-standin'

/** Changes what the stand-in of the meeting kit is and answers, unseen by the pages. Answers the whole kit. */
export function changeKit(changes: object): { attached: boolean } {
  const standin = kitStandin()
  if (!standin) throw new Error('The application runs without a stand-in of the meeting kit')
  return standin.changeKit(changes)
}

/** The kit is a camera too, and the change of cameras is what pages hear of a kit that comes or goes. */
async function plug(attached: boolean, changes: object): Promise<{ attached: boolean }> {
  const kit = changeKit({ ...changes, attached })
  await Promise.all(
    BrowserWindow.getAllWindows().map(({ webContents }) =>
      webContents.executeJavaScript("navigator.mediaDevices?.dispatchEvent(new Event('devicechange'))"),
    ),
  )
  return kit
}

export const plugKit = (changes: object = {}) => plug(true, changes)
export const unplugKit = () => plug(false, {})
