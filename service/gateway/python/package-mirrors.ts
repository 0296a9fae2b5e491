import { app } from 'electron'
import http from 'node:http'
import https from 'node:https'
import { CONNECTIVITY_CHECK, PYTHON_MIRROR, PYTHON_PACKAGES_MIRROR } from '#contract/build-settings'
import { logger } from '../../core/logger'

const GOOGLE_204_TIMEOUT_MS = 2000

const UV_MIRROR_ENV = {
  ...(PYTHON_MIRROR && { UV_PYTHON_INSTALL_MIRROR: `${PYTHON_MIRROR}/-/binary/python-build-standalone/` }),
  ...(PYTHON_PACKAGES_MIRROR && { UV_INDEX_URL: `${PYTHON_PACKAGES_MIRROR}/simple/` }),
}

let decision: Promise<boolean> | undefined

/** Decides early whether to download from mirrors, so that nothing has to wait for the decision later. */
export async function warmupNetworkOptimization(): Promise<void> {
  await getUvMirrorEnv()
}

/** Variables that have uv download from mirrors; none where it needn't. Decided once for the life of the process. */
export async function getUvMirrorEnv(): Promise<Record<string, string>> {
  // A build without mirrors has nothing to decide.
  if (Object.keys(UV_MIRROR_ENV).length === 0) return {}
  decision ??= shouldOptimizeNetwork()
  return (await decision) ? { ...UV_MIRROR_ENV } : {}
}

/** Whether to download from mirrors: always in mainland China, elsewhere when the usual hosts can't be reached. */
export async function shouldOptimizeNetwork(
  locale = app.getLocale(),
  timeZone = Intl.DateTimeFormat().resolvedOptions().timeZone,
  checkHost = CONNECTIVITY_CHECK,
): Promise<boolean> {
  const place = `locale=${locale || 'unknown'}, tz=${timeZone || 'unknown'}`
  if (timeZone ? timeZone === 'Asia/Shanghai' : locale === 'zh-CN') {
    logger.info(`Region optimization enabled via locale/timezone (${place})`)
    return true
  }
  const reachable = await isReachable(`${checkHost}/generate_204`)
  logger.info(
    `Network optimization probe: ${reachable ? 'google_204_reachable' : 'google_204_unreachable'} (${place})`,
  )
  return !reachable
}

/** Asks without the application's proxy, which uv doesn't use either. */
function isReachable(address: string): Promise<boolean> {
  const { get } = address.startsWith('https:') ? https : http
  return new Promise(resolve => {
    get(address, { signal: AbortSignal.timeout(GOOGLE_204_TIMEOUT_MS) }, ({ statusCode = 0, socket }) => {
      socket.destroy()
      resolve(statusCode >= 200 && statusCode < 300)
    }).on('error', () => resolve(false))
  })
}
