import { readFile } from 'node:fs/promises'
import type { ChatSendWithMediaRequest } from '#contract/gateway-requests'
import { statFile } from '../core/stat-file'
import type { GatewayManager } from './manager'

/** Images that models can look at are sent inside the message; the agent reads all other files from their path. */
const VISION_MIME_TYPES = ['image/png', 'image/jpeg', 'image/bmp', 'image/webp']
const SHORTEST_WAIT_MS = 120_000

/** Sends a user's message with files to an agent. `gap` stands between the message and the files' names. */
export async function sendChatWithMedia(
  gateway: Pick<GatewayManager, 'rpc'>,
  { sessionKey, message, media, deliver, idempotencyKey, timeoutMs }: ChatSendWithMediaRequest,
  gap: '\n' | '\n\n',
): Promise<unknown> {
  const files = media ?? []
  const references = files
    .map(({ filePath, mimeType }) => `[media attached: ${filePath} (${mimeType}) | ${filePath}]`)
    .join('\n')
  const attachments: { content: string; mimeType: string; fileName: string }[] = []
  for (const { filePath, mimeType, fileName } of files) {
    if (!VISION_MIME_TYPES.includes(mimeType)) continue
    await statFile(filePath)
    attachments.push({ content: await readFile(filePath, 'base64'), mimeType, fileName })
  }
  const limit = Number.isFinite(timeoutMs) ? Math.floor(Number(timeoutMs)) : 0
  const params = {
    sessionKey,
    message: references ? [message, references].filter(Boolean).join(gap) : message,
    deliver: deliver ?? false,
    idempotencyKey,
    ...(limit > 0 && { timeoutMs: limit }),
    ...(attachments.length > 0 && { attachments }),
  }
  return await gateway.rpc('chat.send', params, Math.max(SHORTEST_WAIT_MS, limit))
}
