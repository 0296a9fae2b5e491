import { createInterface } from 'node:readline'
import type { LaunchedApplication } from '../shell/launch'

interface Choice {
  label: string
  choose(): Promise<unknown>
}

const HELP = 'Enter shows the meeting kit and the items of the tray and the menu; a number picks one.'

/** Our own shell draws neither tray nor menu, and the meeting kit is a stand-in: the terminal lists what can be done and takes a number. */
export function openTerminal(application: LaunchedApplication): void {
  if (!process.stdin.isTTY) return
  console.log(HELP)
  let choices: Choice[] = []
  const terminal = createInterface({ input: process.stdin })
  terminal.on('line', line => {
    const chosen = choices[Number(line) - 1]
    const answer = async () => {
      if (line.trim() && chosen) return chosen.choose()
      choices = await listChoices(application)
      console.log(choices.map(({ label }, index) => `${String(index + 1).padStart(3)}  ${label}`).join('\n'))
    }
    answer().catch((error: unknown) => console.error(String(error)))
  })
}

async function listChoices(application: LaunchedApplication): Promise<Choice[]> {
  const command: LaunchedApplication['command'] = (...args) => application.command(...args)
  const { tray, menu } = await command('state')
  const trayItems = tray?.items.filter(item => item.enabled) ?? []
  const menuItems = menu.filter(item => item.enabled)
  const { attached } = await command('changeKit', {})
  return [
    attached
      ? { label: 'Meeting kit: pull it out', choose: () => command('unplugKit') }
      : { label: 'Meeting kit: plug it in', choose: () => command('plugKit') },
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
