import { app, session } from 'electron'
import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { extname, join, resolve } from 'node:path'
import { logger } from './logger'
import { getSetting, setSetting } from './settings'
import { resolveUiFile } from './ui-file'

const HOST = '127.0.0.1'

const MIME: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'application/javascript; charset=utf-8',
  '.mjs': 'application/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.map': 'application/json',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
}

let localServer: Server | null = null
let localOrigin: string | null = null

/** Where the installed Windows application loads its pages from; null when they come by our own scheme. */
export function getPackagedRendererLocalOrigin(): string | null {
  return localOrigin
}

/** On Windows the microphone works only for pages of an http address. */
export async function startWinPackagedRendererLocalServerIfNeeded(distDir: string): Promise<void> {
  if (process.env.ELECTRON_RENDERER_URL || !app.isPackaged || process.platform !== 'win32') return
  if (process.env.TERNWICK_RENDERER_FORCE_CUSTOM_PROTOCOL === '1') return
  await startPackagedRendererLocalServer(distDir)
}

const surroundings = {
  readPort: (): Promise<unknown> => getSetting('rendererLocalPort'),
  savePort: (port: number) => setSetting('rendererLocalPort', port),
  clearLocalStorage: (origin: string) =>
    session.defaultSession.clearStorageData({ origin, storages: ['localstorage'] }),
}

/** Prefers the port of the previous run: with the same origin, the pages find their local storage again. */
export async function startPackagedRendererLocalServer(
  distDir: string,
  { readPort, savePort, clearLocalStorage } = surroundings,
): Promise<void> {
  if (localOrigin) return
  const root = resolve(distDir)
  if (!existsSync(join(root, 'index.html'))) {
    logger.warn('packaged-renderer-local-server: dist 中无 index.html，跳过')
    return
  }

  const preferredPort = await readPort().then(asPort, (error: unknown) => {
    logger.warn('packaged-renderer-local-server: 读取上次端口失败', error)
    return 0
  })
  let server = preferredPort ? await tryListen(root, preferredPort) : null
  if (!server) {
    if (preferredPort) {
      logger.warn(
        `packaged-renderer-local-server: 端口 ${preferredPort} 被占用，改用随机端口（登录态由主进程副本恢复）`,
      )
    }
    server = await tryListen(root, 0)
  }
  const address = server?.address()
  if (!server || !address || typeof address === 'string') {
    logger.warn('packaged-renderer-local-server: 无法监听本机端口，回落自定义协议')
    return
  }
  const origin = `http://${HOST}:${address.port}`
  localServer = server
  localOrigin = origin

  if (address.port !== preferredPort) {
    // Another program's pages may have stored something under this address.
    await clearLocalStorage(origin).then(
      () =>
        logger.info(
          `packaged-renderer-local-server: 已清理 ${origin} 的 localStorage，登录态改由主进程副本恢复`,
        ),
      (error: unknown) =>
        logger.warn('packaged-renderer-local-server: 清理 localStorage 失败，继续启动', error),
    )
    await savePort(address.port).catch((error: unknown) =>
      logger.warn('packaged-renderer-local-server: 保存端口失败', error),
    )
  }
  logger.info(`Windows 打包版主界面使用本机 HTTP 源（麦克风兼容）: ${origin}`)
}

export function stopPackagedRendererLocalServer(): void {
  localServer?.close()
  localServer = null
  localOrigin = null
}

function asPort(value: unknown): number {
  return typeof value === 'number' && value >= 1 && value <= 65535 ? value : 0
}

function tryListen(root: string, port: number): Promise<Server | null> {
  return new Promise(decide => {
    const server = createServer((request, response) => void serveDistFile(root, request, response))
    server.once('listening', () => decide(server))
    server.once('error', (error: NodeJS.ErrnoException) => {
      logger.warn(`packaged-renderer-local-server: 监听 ${port} 失败（${error.code ?? error.message}）`)
      decide(null)
    })
    server.listen(port, HOST)
  })
}

async function serveDistFile(root: string, request: IncomingMessage, response: ServerResponse) {
  const refuse = (status: number) => void response.writeHead(status).end()
  let file: string | null
  try {
    const address = new URL(request.url ?? '/', `http://${request.headers.host ?? HOST}`)
    file = resolveUiFile(root, address.pathname)
  } catch {
    return refuse(400)
  }
  if (!file) return refuse(403)
  if (!existsSync(file)) return refuse(404)
  try {
    const content = await readFile(file)
    const type = MIME[extname(file).toLowerCase()] ?? 'application/octet-stream'
    response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(content)
  } catch (error) {
    logger.warn('packaged-renderer-local-server read error:', error)
    refuse(500)
  }
}
