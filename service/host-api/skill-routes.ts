import { getSearchSkillConfig, saveSearchSkillConfig } from '../skills/search-skill-keys'
import { getAllSkillConfigs, updateSkillConfig } from '../skills/skill-config'
import { routeGroup } from './route-group'

export const handleSkillRoutes = routeGroup({
  // Private, because the configurations hold the skills' keys.
  'GET /api/skills/configs': { private: () => getAllSkillConfigs() },
  'PUT /api/skills/config': async ({ readBody }) => {
    const { skillKey, ...update } = await readBody()
    return updateSkillConfig(skillKey, update)
  },
  'GET /api/search-skills/config': () => getSearchSkillConfig(),
  'PUT /api/search-skills/config': async ({ readBody }) => {
    const { provider, apiKey } = await readBody()
    return saveSearchSkillConfig(provider, apiKey)
  },
  'POST /api/clawhub/search': async ({ services, readBody }) => ({
    success: true,
    results: await services.clawHubService.search(await readBody()),
  }),
  'POST /api/clawhub/install': async ({ services, readBody }) => {
    await services.clawHubService.install(await readBody())
    return { success: true }
  },
  'POST /api/clawhub/uninstall': async ({ services, readBody }) => {
    await services.clawHubService.uninstall(await readBody())
    return { success: true }
  },
  'GET /api/clawhub/list': async ({ services }) => ({
    success: true,
    results: await services.clawHubService.listInstalled(),
  }),
  'POST /api/clawhub/open-readme': async ({ services, readBody }) => {
    const { skillKey, slug, baseDir } = await readBody()
    await services.clawHubService.openSkillReadme([skillKey, slug], baseDir)
    return { success: true }
  },
  'POST /api/clawhub/open-path': async ({ services, readBody }) => {
    const { skillKey, slug, baseDir } = await readBody()
    await services.clawHubService.openSkillPath([skillKey, slug], baseDir)
    return { success: true }
  },
})
