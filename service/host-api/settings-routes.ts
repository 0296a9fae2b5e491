import { changeSettings, resetAllSettings, resetLanguage } from '../desktop/settings-changes'
import { logger } from '../core/logger'
import { getAllSettings, getSetting, setSetting } from '../core/settings'
import { parseJsonBody, sendJson, sendPrivateJson } from './json-http'
import type { RouteHandler } from './route-handler'

const SETTINGS = '/api/settings'

/** Answers that hold settings are private: the gateway's token is among them. */
export const handleSettingsRoutes: RouteHandler = async (request, response, address, context) => {
  const { method } = request
  const path = address.pathname
  if (path !== SETTINGS && !path.startsWith(`${SETTINGS}/`)) return false
  const key = path.slice(SETTINGS.length + 1)

  const answer = async (send: typeof sendJson, failure: number, work: () => Promise<object>) => {
    try {
      send(response, 200, await work())
    } catch (error) {
      logger.error(`${method} ${path} failed:`, error)
      send(response, failure, { success: false, error: String(error) })
    }
    return true
  }

  if (method === 'GET' && path === SETTINGS) return await answer(sendPrivateJson, 500, getAllSettings)
  if (method === 'GET') {
    return await answer(sendPrivateJson, 404, async () => ({ value: await getSetting(key) }))
  }
  if (method === 'PUT') {
    return await answer(sendJson, 500, async () => {
      const body = await parseJsonBody(request)
      if (path === SETTINGS) {
        await changeSettings(body, context.gatewayManager)
      } else {
        await changeSettings({ [key]: (body as { value?: unknown }).value }, context.gatewayManager)
        if (key === 'language') await setSetting('languageManuallySet', true)
      }
      return { success: true }
    })
  }
  if (method === 'POST' && key === 'reset') {
    return await answer(sendPrivateJson, 500, async () => ({
      success: true,
      settings: await resetAllSettings(context.gatewayManager),
    }))
  }
  if (method === 'POST' && key === 'language/reset') {
    return await answer(sendJson, 500, async () => ({
      success: true,
      language: await resetLanguage(),
      languageManuallySet: false,
    }))
  }
  return false
}
