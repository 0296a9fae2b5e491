import { writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { createInterface, type Interface } from 'node:readline/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import type { LaunchedApplication } from '../shell/launch'
import { hasDesktop } from '../shell/operating-system'
import { changeKit, readKit } from '../standins/kit/record'
import { countClients, scanWithPhone } from '../standins/runtime/phone'
import { answerDialogs } from './dialogs'

interface Choice {
  label: string
  choose(): Promise<unknown>
}

const HELP = 'Enter lists what you can do here, such as pulling out the meeting kit; a number picks it.'

/**
 * Lets the user do in the terminal what they would do at a desktop: plug the kit's cable in or out and, in our own
 * shell, which draws none of them, click in the tray and the menu and answer dialogs. In Electron `application` is
 * undefined.
 */
export function openTerminal(application?: LaunchedApplication): Interface | undefined {
  const terminal = process.stdin.isTTY ? createInterface({ input: process.stdin }) : undefined
  if (application) answerDialogs(application, terminal).catch(() => undefined) // the application has ended
  if (!terminal) return undefined
  console.log(HELP)
  offerChoices(terminal, application)
  if (application) tellOfHiddenWindow(application).catch(() => undefined) // the application has ended
  return terminal
}

/** Tells how to get back a window that was closed into the tray, which our own shell doesn't draw. */
export async function tellOfHiddenWindow(application: LaunchedApplication): Promise<never> {
  for (let wasVisible = false; ; await sleep(1000)) {
    const { tray, windows } = await application.command('state')
    const isVisible = windows.some(({ visible }) => visible)
    // An application without any window is about to end.
    if (wasVisible && !isVisible && windows.length > 0) {
      console.log(
        `Kelvane goes on without its window. "Tray: ${tray?.items[0]?.path}" in the list shows it again.`,
      )
    }
    wasVisible = isVisible
  }
}

/** Lists what the user can do after Enter, and does what they pick by its number. */
export function offerChoices(terminal: Interface, application?: LaunchedApplication): void {
  let choices: Choice[] = []
  terminal.on('line', line => {
    const picked = choices[Number(line) - 1]?.label
    const answer = async () => {
      const present = await listChoices(application)
      // What was picked may be gone: the items have other names in another language.
      const chosen = present.find(({ label }) => label === picked)
      if (line.trim() && chosen) return chosen.choose()
      choices = present
      console.log(choices.map(({ label }, index) => `${String(index + 1).padStart(3)}  ${label}`).join('\n'))
    }
    answer().catch((error: unknown) => console.error(String(error)))
  })
}

async function listChoices(application?: LaunchedApplication): Promise<Choice[]> {
  const kit = {
    // The same for both, so that the number that pulled the kit out also plugs it in again.
    label: 'Meeting kit: pull it out or plug it in',
    choose: () => moveCable(application),
  }
  const phone = { label: "Phone: scan WhatsApp's code", choose: async () => scanWithPhone() }
  const outside = countClients() > 0 ? [kit, phone] : [kit]
  if (!application) return outside
  const command: LaunchedApplication['command'] = (...args) => application.command(...args)
  const { tray, menu } = await command('state')
  const trayItems = tray?.items.filter(item => item.enabled) ?? []
  const menuItems = menu.filter(item => item.enabled)
  const picture = { label: 'Window: take a picture', choose: () => takePicture(application) }
  return [
    ...(hasDesktop ? [] : [picture]),
    ...outside,
    { label: 'Tray: click the icon', choose: () => command('clickTray') },
    ...trayItems.map(({ path }) => ({
      label: `Tray: ${path}`,
      choose: () => command('clickTrayItem', path),
    })),
    ...menuItems.map(({ path }) => ({
      label: `Menu: ${path}`,
      choose: () => command('clickMenuItem', path),
    })),
  ]
}

async function takePicture(application: LaunchedApplication): Promise<void> {
  const file = join(homedir(), 'kelvane-window.png')
  writeFileSync(file, await application.command('takePicture'), 'base64')
  console.log(`The picture is in ${file}.`)
}

async function moveCable(application?: LaunchedApplication): Promise<void> {
  const attached = !readKit().attached
  if (application) await application.command(attached ? 'plugKit' : 'unplugKit')
  else changeKit({ attached }) // the application notices when its window gets the focus
  console.log(`The meeting kit is ${attached ? 'plugged in' : 'pulled out'}.`)
}
