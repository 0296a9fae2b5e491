/** When this application ended the meeting: the log tells whether it or the cloud noticed a lost kit first. */
let localEndAt: number | undefined

const TAG = '[meeting-device-offline-timing]'

function times(): Record<string, unknown> {
  const atMs = Date.now()
  return { atMs, iso: new Date(atMs).toISOString(), perfMs: performance.now() }
}

export function recordLocalMeetingEnd(details: Record<string, unknown>): void {
  localEndAt = Date.now()
  console.info(`${TAG} 本地触发会议结束`, { ...times(), deltaFromLocalEndMs: 0, ...details })
}

export function clearLocalMeetingEnd(): void {
  localEndAt = undefined
}

/** Logs a message of the cloud if it tells of a lost kit, or if it follows an end from here. */
export function logOfflineRelatedMessage(details: { raw: unknown } & Record<string, unknown>): void {
  if (localEndAt === undefined && !looksLikeDeviceOffline(details.raw)) return
  console.info(`${TAG} 收到 WS 设备离线/结束相关消息`, {
    ...times(),
    deltaFromLocalEndMs: localEndAt === undefined ? null : Date.now() - localEndAt,
    localEndAtMs: localEndAt ?? null,
    ...details,
  })
}

function looksLikeDeviceOffline(message: unknown): boolean {
  return /offline|离线|device_offline|device offline|unplug|拔出/i.test(JSON.stringify(message) ?? '')
}
