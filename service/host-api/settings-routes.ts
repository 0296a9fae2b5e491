import { getAllSettings, getSetting } from '../core/settings'
import { Refusal, routeGroup } from './route-group'

/** Routes that answer settings are private, because the gateway's token is one of them. */
export const handleSettingsRoutes = routeGroup(
  {
    'GET /api/settings': { private: getAllSettings },
    'PUT /api/settings': async ({ services, readBody }) => {
      await services.settingsChanges.change(await readBody())
      return { success: true }
    },
    'GET /api/settings/*': { private: ({ params: [key = ''] }) => readSetting(key) },
    'PUT /api/settings/*': async ({ services, params: [key = ''], readBody }) => {
      const { value } = await readBody()
      const chosen = key === 'language' ? { languageManuallySet: true } : {}
      await services.settingsChanges.change({ [key]: value, ...chosen })
      return { success: true }
    },
    'POST /api/settings/reset': {
      private: async ({ services }) => ({ success: true, settings: await services.settingsChanges.reset() }),
    },
    'POST /api/settings/language/reset': async ({ services }) => ({
      success: true,
      language: await services.settingsChanges.resetLanguage(),
      languageManuallySet: false,
    }),
  },
  key => key, // a key is taken as it stands in the address
)

async function readSetting(key: string): Promise<{ value: unknown }> {
  try {
    return { value: await getSetting(key) }
  } catch (error) {
    throw new Refusal(404, String(error))
  }
}
