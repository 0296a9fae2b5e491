import { handle } from '../core/request-channel'
import type { Doors } from './operations'
import { outcomeOf } from './outcome'

/** The public skill registry. */
export function registerClawHubHandlers({ clawHubService }: Doors): void {
  handle('clawhub:search', search =>
    outcomeOf(async () => ({ results: await clawHubService.search(search ?? {}) })),
  )
  handle('clawhub:install', skill => outcomeOf(() => clawHubService.install(skill ?? {})))
  handle('clawhub:uninstall', skill => outcomeOf(() => clawHubService.uninstall(skill ?? {})))
  handle('clawhub:list', () => outcomeOf(async () => ({ results: await clawHubService.listInstalled() })))
  handle('clawhub:openSkillReadme', slug => outcomeOf(() => clawHubService.openSkillReadme([slug])))
}
