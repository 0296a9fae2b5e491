/**
 * Every request channel and push event between the pages and the service process.
 * The compiler checks both sides against these tables, and the bridge lets nothing else through.
 */
import type { AppRequest, AppResponse } from './app-request'
import type { AppSettings } from './app-settings'
import type { MessageDialogRequest, OpenDialogRequest, SaveDialogRequest } from './dialogs'
import type {
  RemoteSaveRequest,
  SaveImageRequest,
  SaveResult,
  StageBufferRequest,
  StagedFile,
  ThumbnailRequest,
  Thumbnails,
} from './files'
import type {
  ChatSendWithMediaRequest,
  GatewayControlUi,
  GatewayHealth,
  GatewayHttpAnswer,
  GatewayHttpRequest,
} from './gateway-requests'
import type { GatewayStatus } from './gateway-status'
import type { HostApiProxyRequest, HostApiProxyResponse } from './host-api-relay'
import type { LogFileInfo, RendererLogEntry } from './log'
import type { MeetingHudChromeMode, MeetingHudState } from './meeting-hud'
import type { ChannelForm, ChannelValidation } from './messaging-channels'
import type { OpenClawStatus } from './openclaw-status'
import type { PrivacyConsentRecord } from './privacy-consent'
import type {
  KeyInfo,
  KeyValidationOptions,
  KeyValidationResult,
  LegacyProviderConfig,
  SignInOptions,
  SignInPrompt,
  SignInSubject,
} from './providers'
import type { SavedCredential } from './saved-credential'
import type { CronJobInput, CronJobView } from './scheduled-tasks'
import type { ClawHubInstalledSkill, ClawHubSkillResult, SkillConfigEntry, SkillConfigUpdate } from './skills'
import type { TokenUsageEntry } from './token-usage'
import type { OtaDownloadProgress, OtaDownloadResult, SystemArchitectureInfo } from './updates'
import type { UsbHotplugEvent, UsbNativeReply, UsbNativeRequest } from './usb'

type Done = { success: true }
type Outcome<Result = object> = (Done & Result) | { success: false; error: string }

/** Gives a channel its types. They exist only for the compiler. */
const request = <F extends (...args: never[]) => unknown>() => null as unknown as F
/** A channel without a handler, on which every request fails. `app:request` does some of these operations. */
const unanswered = request<(...args: unknown[]) => unknown>()

/** Requests of our own pages. `apiRequest` lets them make no others. */
const askedRequests = {
  'gateway:rpc':
    request<(method: string, params?: unknown, timeoutMs?: number) => Outcome<{ result: unknown }>>(),
  'gateway:httpProxy': request<(call?: GatewayHttpRequest) => Outcome<GatewayHttpAnswer>>(),
  'gateway:getControlUiUrl': request<() => Outcome<GatewayControlUi>>(),
  'hostapi:fetch': request<(call: HostApiProxyRequest) => HostApiProxyResponse>(),
  'openclaw:getSkillsDir': request<() => string>(),
  'openclaw:getCliCommand': request<() => Outcome<{ command: string }>>(),
  'app:version': request<() => string>(),
  'app:getPath': request<(name: string) => string>(),
  'app:quit': request<() => void>(),
  /** Settles when the browser engine's process for sound is gone, if it has one. */
  'app:endAudioProcess': request<() => void>(),
  'app:request': request<(call: AppRequest) => AppResponse>(),
  'shell:openExternal': request<(address: string) => void>(),
  'shell:showItemInFolder': request<(path: string) => void>(),
  'shell:openPath': request<(path: string) => string>(),
  'dialog:open': request<(options: OpenDialogRequest) => { canceled: boolean; filePaths: string[] }>(),
  'window:minimize': request<() => void>(),
  'window:maximize': request<() => void>(),
  'window:close': request<() => void>(),
  'window:isMaximized': request<() => boolean>(),
  'settings:get': request<(key: string) => unknown>(),
  'settings:set': request<(key: string, value: unknown) => Done>(),
  'settings:setMany': request<(values: Record<string, unknown>) => Done>(),
  'privacy:get': request<() => PrivacyConsentRecord | null>(),
  'privacy:set': request<(consent: PrivacyConsentRecord) => Done>(),
  'log:writeFromRenderer': request<(entry: RendererLogEntry) => void>(),
  'meetingHud:setVisible': request<(visible: boolean) => { ok: true }>(),
  'meetingHud:setOverlayVisible': request<(visible: boolean) => { ok: true }>(),
  'meetingHud:syncState': request<(state: Partial<MeetingHudState>) => { ok: boolean }>(),
  // The next three are requests of the floating window. An action is a text made by `writeMeetingHudAction`.
  'meetingHud:userAction': request<(action: string) => { ok: boolean }>(),
  'meetingHud:setContentSize': request<(size: { width: number; height: number }) => { ok: boolean }>(),
  'meetingHud:setPickerOpen': request<(open: boolean) => { ok: boolean }>(),
  'update:version': request<() => string>(),
  'update:install': request<() => Outcome>(),
  'update:downloadFile':
    request<
      (url: string, filename: string, expectedSize: number, expectedDigest: string) => OtaDownloadResult
    >(),
  'system:getArchitecture': request<() => SystemArchitectureInfo>(),
  'file:saveToDownloads': request<(file: { fileName: string; data: Uint8Array }) => SaveResult>(),
  'file:downloadRemoteToSaveAs': request<(file: RemoteSaveRequest) => SaveResult>(),
  'biometric:isAvailable': request<() => boolean>(),
  'biometric:authenticate': request<(prompt?: string) => boolean>(),
  'biometric:saveCredential': request<(email: string, password: string) => boolean>(),
  /** Answers the credential once, within a minute after a confirmed `biometric:authenticate`, otherwise null. */
  'biometric:getCredential': request<() => SavedCredential | null>(),
  /** Forgets the stored credential; with an e-mail address only if it belongs to that account. */
  'biometric:clearCredential': request<(email?: string) => boolean>(),
  'biometric:isEnabled': request<() => boolean>(),
  'enable-loopback-audio': request<() => void>(),
  'disable-loopback-audio': request<() => void>(),
}

/** Requests that our own pages don't make, answered all the same. A page that comes to need one moves its line up. */
const answeredRequests = {
  'gateway:status': request<() => GatewayStatus>(),
  'gateway:isConnected': request<() => boolean>(),
  'gateway:start': request<() => Outcome>(),
  'gateway:stop': request<() => Outcome>(),
  'gateway:restart': request<() => Outcome>(),
  'gateway:health': request<() => Outcome<GatewayHealth>>(),
  'chat:sendWithMedia': request<(message: ChatSendWithMediaRequest) => Outcome<{ result: unknown }>>(),
  'openclaw:status': request<() => OpenClawStatus>(),
  'openclaw:isReady': request<() => boolean>(),
  'openclaw:getDir': request<() => string>(),
  'openclaw:getConfigDir': request<() => string>(),
  'channel:saveConfig':
    request<(channelType: string, form: ChannelForm) => Outcome<{ pluginInstalled?: true }>>(),
  'channel:getConfig':
    request<(channelType: string) => Outcome<{ config: Record<string, unknown> | undefined }>>(),
  'channel:getFormValues':
    request<(channelType: string) => Outcome<{ values: Record<string, string> | undefined }>>(),
  'channel:deleteConfig': request<(channelType: string) => Outcome>(),
  'channel:listConfigured': request<() => Outcome<{ channels: string[] }>>(),
  'channel:setEnabled': request<(channelType: string, enabled: boolean) => Outcome>(),
  'channel:validate': request<(channelType: string) => ChannelValidation & { success: boolean }>(),
  'channel:validateCredentials':
    request<(channelType: string, form: ChannelForm) => ChannelValidation & { success: boolean }>(),
  'channel:requestWhatsAppQr': request<(accountId?: string) => Outcome>(),
  'channel:cancelWhatsAppQr': request<() => Outcome>(),
  'app:name': request<() => string>(),
  'app:platform': request<() => string>(),
  'app:relaunch': request<() => void>(),
  'dialog:save': request<(options: SaveDialogRequest) => { canceled: boolean; filePath?: string }>(),
  'dialog:message':
    request<(options: MessageDialogRequest) => { response: number; checkboxChecked: boolean }>(),
  'window:setAlwaysOnTop': request<(on?: boolean | { enabled?: unknown }) => { ok: true }>(),
  'settings:getAll': request<() => AppSettings>(),
  'settings:reset': request<() => Done & { settings: AppSettings }>(),
  'privacy:clear': request<() => Done>(),
  /** Without a number the whole history. */
  'usage:recentTokenHistory': request<(limit?: unknown) => TokenUsageEntry[]>(),
  'clawhub:search':
    request<(search: { query: string; limit?: number }) => Outcome<{ results: ClawHubSkillResult[] }>>(),
  'clawhub:install': request<(skill: { slug: string; version?: string; force?: boolean }) => Outcome>(),
  'clawhub:uninstall': request<(skill: { slug: string; baseDir?: string }) => Outcome>(),
  'clawhub:list': request<() => Outcome<{ results: ClawHubInstalledSkill[] }>>(),
  'clawhub:openSkillReadme': request<(slug: string) => Outcome>(),
  'uv:check': request<() => boolean>(),
  'uv:install-all': request<() => Outcome>(),
  'skill:updateConfig': request<(update: { skillKey: string } & SkillConfigUpdate) => Outcome>(),
  'skill:getConfig': request<(skillKey: string) => SkillConfigEntry | undefined>(),
  'skill:getAllConfigs': request<() => Record<string, SkillConfigEntry>>(),
  'log:getRecent': request<(count?: number) => string[]>(),
  'log:readFile': request<(lines?: number) => string>(),
  'log:getFilePath': request<() => string | null>(),
  'log:getDir': request<() => string | null>(),
  'log:listFiles': request<() => LogFileInfo[]>(),
  'meetingHud:enterCompactMode': request<() => { ok: true } | { ok: false; reason: 'no-active-meeting' }>(),
  'meetingHud:exitCompactMode': request<() => { ok: true }>(),
  'update:cancelAutoInstall': request<() => Done>(),
  'update:status': unanswered,
  'update:check': unanswered,
  'update:download': unanswered,
  'update:setChannel': unanswered,
  'update:setAutoDownload': unanswered,
  'env:getConfig': unanswered,
  'env:setApiKey': unanswered,
  'env:deleteApiKey': unanswered,
  'provider:list': request<() => (LegacyProviderConfig & KeyInfo)[]>(),
  'provider:get': request<(providerId: string) => LegacyProviderConfig | null>(),
  'provider:save': request<(config: LegacyProviderConfig, apiKey?: string) => Outcome>(),
  'provider:delete': request<(providerId: string) => Outcome>(),
  'provider:setApiKey': request<(providerId: string, apiKey: string) => Outcome>(),
  'provider:updateWithKey':
    request<(providerId: string, updates: Partial<LegacyProviderConfig>, apiKey?: string) => Outcome>(),
  'provider:deleteApiKey': request<(providerId: string) => Outcome>(),
  'provider:hasApiKey': request<(providerId: string) => boolean>(),
  'provider:getApiKey': request<(providerId: string) => string | null>(),
  'provider:setDefault': request<(providerId: string) => Outcome>(),
  'provider:getDefault': request<() => string | undefined>(),
  'provider:validateKey':
    request<(providerId: string, apiKey: string, options?: KeyValidationOptions) => KeyValidationResult>(),
  'provider:requestOAuth': request<(provider: string, region?: string, options?: SignInOptions) => Outcome>(),
  'provider:cancelOAuth': request<() => Outcome>(),
  'cron:list': request<() => CronJobView[]>(),
  // Changes of tasks answer what the agent runtime has answered: mostly the changed task.
  'cron:create': request<(input: CronJobInput) => unknown>(),
  'cron:update': request<(id: string, changes: CronJobInput) => unknown>(),
  'cron:delete': request<(id: string) => unknown>(),
  'cron:toggle': request<(id: string, enabled: boolean) => unknown>(),
  'cron:trigger': request<(id: string) => unknown>(),
  'file:stage': request<(paths: string[]) => StagedFile[]>(),
  'file:stageBuffer': request<(file: StageBufferRequest) => StagedFile>(),
  'media:getThumbnails': request<(files: ThumbnailRequest[]) => Thumbnails>(),
  'media:saveImage': request<(image: SaveImageRequest) => SaveResult>(),
  'session:delete': request<(sessionKey: string) => Outcome>(),
  'usbxu:native': request<(call?: UsbNativeRequest) => UsbNativeReply>(),
}

/** Every request that the bridge lets through. */
export const requests = { ...askedRequests, ...answeredRequests }

/** The bridge's own request, which no page can make. It is answered once all other requests have their handlers. */
export const IPC_HANDLERS_READY_CHANNEL = 'main:wait-ipc-handlers-ready'

export type Requests = typeof requests
export interface InternalRequests {
  [IPC_HANDLERS_READY_CHANNEL]: () => void
}
export type RequestChannel = keyof Requests
export type AskedChannel = keyof typeof askedRequests
export type Reply<C extends RequestChannel> = Awaited<ReturnType<Requests[C]>>

interface PushEvent<Args extends unknown[]> {
  /** Whether the bridge's `once` takes the event; `on` takes every event. */
  once: boolean
  /** The types of the event's arguments, for the compiler only: it is never set. */
  args?: Args
}
const push = <Args extends unknown[]>(): PushEvent<Args> => ({ once: false })
const pushOnce = <Args extends unknown[]>(): PushEvent<Args> => ({ once: true })

/** Events that the service process sends to a page. */
export const events = {
  'gateway:status-changed': pushOnce<[GatewayStatus]>(),
  'gateway:message': pushOnce<[unknown]>(),
  'gateway:notification': pushOnce<[unknown]>(),
  'gateway:channel-status': pushOnce<[unknown]>(),
  'gateway:chat-message': pushOnce<[unknown]>(),
  /** `qr` is a PNG in Base64, `raw` the text that its code contains. */
  'channel:whatsapp-qr': push<[{ qr: string; raw: string }]>(),
  /** The phone lists us among its devices; the account isn't connected yet. */
  'channel:whatsapp-scanned': push<[{ accountId: string }]>(),
  'channel:whatsapp-success': push<[{ accountId: string }]>(),
  'channel:whatsapp-error': push<[message: string]>(),
  'gateway:exit': pushOnce<[unknown]>(),
  'gateway:error': pushOnce<[string | { message: string }]>(),
  navigate: pushOnce<[string]>(),
  'update:status-changed': pushOnce<[unknown]>(),
  'update:checking': pushOnce<[]>(),
  'update:available': pushOnce<[unknown]>(),
  'update:not-available': pushOnce<[unknown]>(),
  'update:progress': pushOnce<[unknown]>(),
  'update:downloaded': pushOnce<[unknown]>(),
  'update:error': pushOnce<[unknown]>(),
  'update:auto-install-countdown': pushOnce<[unknown]>(),
  'update:download-progress': pushOnce<[OtaDownloadProgress]>(),
  /** The user has chosen "Check for Updates" in the tray. */
  'update:check': push<[]>(),
  'cron:updated': push<[unknown]>(),
  'oauth:code': pushOnce<[SignInSubject & SignInPrompt]>(),
  'oauth:success': pushOnce<[SignInSubject & Done]>(),
  'oauth:error': pushOnce<[SignInSubject & { message: string }]>(),
  'openclaw:cli-installed': push<[string]>(),
  'meeting-hud-state': push<[MeetingHudState]>(),
  /** How wide the floating window's page can become on its screen, in the page's own pixels. */
  'meeting-hud-room': push<[number]>(),
  'meeting-hud-action': push<[string]>(),
  'meeting-hud-chrome-mode': push<[MeetingHudChromeMode]>(),
  'meeting-hud-dismiss-pickers': push<[]>(),
  'network-status': push<[boolean]>(),
  /** The computer has slept or moved to another network. Older connections are dead, but report no error. */
  'network-changed': push<[]>(),
  /**
   * The user closes the window with the system's button or key, or the computer shuts down. The page ends its meeting,
   * but first asks the user where `ask` is true.
   */
  'window:closing': push<[ask: boolean]>(),
  'usbxu:hotplug': push<[UsbHotplugEvent]>(),
}

/** Sent to the main window, but no page can listen for them. */
export interface UnheardEvents {
  'gateway:starting': [{ costMs: number }]
  'gateway:ready': [{ costMs: number }]
}

export type EventChannel = keyof typeof events
export type EventArgs<E extends EventChannel> = NonNullable<(typeof events)[E]['args']>
