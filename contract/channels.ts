/**
 * Every request channel and push event between the pages and the service process.
 * Both sides are checked against this table, and the bridge lets nothing else through.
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

/** Gives a channel its types; at run time only the channel's name counts. */
const request = <F extends (...args: never[]) => unknown>() => null as unknown as F
/** Only the common envelope may answer: a request on the channel itself fails. */
const unanswered = request<(...args: unknown[]) => unknown>()

/** What a page may ask for. */
export const requests = {
  'gateway:status': request<() => GatewayStatus>(),
  'gateway:isConnected': request<() => boolean>(),
  'gateway:start': request<() => Outcome>(),
  'gateway:stop': request<() => Outcome>(),
  'gateway:restart': request<() => Outcome>(),
  'gateway:rpc':
    request<(method: string, params?: unknown, timeoutMs?: number) => Outcome<{ result: unknown }>>(),
  'gateway:httpProxy': request<(call?: GatewayHttpRequest) => Outcome<GatewayHttpAnswer>>(),
  'gateway:health': request<() => Outcome<GatewayHealth>>(),
  'gateway:getControlUiUrl': request<() => Outcome<GatewayControlUi>>(),
  'chat:sendWithMedia': request<(message: ChatSendWithMediaRequest) => Outcome<{ result: unknown }>>(),
  'hostapi:fetch': request<(call: HostApiProxyRequest) => HostApiProxyResponse>(),
  'openclaw:status': request<() => OpenClawStatus>(),
  'openclaw:isReady': request<() => boolean>(),
  'openclaw:getDir': request<() => string>(),
  'openclaw:getConfigDir': request<() => string>(),
  'openclaw:getSkillsDir': request<() => string>(),
  'openclaw:getCliCommand': request<() => Outcome<{ command: string }>>(),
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
  'app:version': request<() => string>(),
  'app:name': request<() => string>(),
  'app:getPath': request<(name: string) => string>(),
  'app:platform': request<() => string>(),
  'app:quit': request<() => void>(),
  'app:relaunch': request<() => void>(),
  'app:request': request<(call: AppRequest) => AppResponse>(),
  'shell:openExternal': request<(address: string) => void>(),
  'shell:showItemInFolder': request<(path: string) => void>(),
  'shell:openPath': request<(path: string) => string>(),
  'dialog:open': request<(options: OpenDialogRequest) => { canceled: boolean; filePaths: string[] }>(),
  'dialog:save': request<(options: SaveDialogRequest) => { canceled: boolean; filePath?: string }>(),
  'dialog:message':
    request<(options: MessageDialogRequest) => { response: number; checkboxChecked: boolean }>(),
  'window:minimize': request<() => void>(),
  'window:maximize': request<() => void>(),
  'window:close': request<() => void>(),
  'window:isMaximized': request<() => boolean>(),
  'window:setAlwaysOnTop': request<(on?: boolean | { enabled?: unknown }) => { ok: true }>(),
  'settings:get': request<(key: string) => unknown>(),
  'settings:set': request<(key: string, value: unknown) => Done>(),
  'settings:setMany': request<(values: Record<string, unknown>) => Done>(),
  'settings:getAll': request<() => AppSettings>(),
  'settings:reset': request<() => Done & { settings: AppSettings }>(),
  'privacy:get': request<() => PrivacyConsentRecord | null>(),
  'privacy:set': request<(consent: PrivacyConsentRecord) => Done>(),
  'privacy:clear': request<() => Done>(),
  /** Anything but a number asks for all. */
  'usage:recentTokenHistory': request<(limit?: unknown) => TokenUsageEntry[]>(),
  'clawhub:search':
    request<(search: { query: string; limit?: number }) => Outcome<{ results: ClawHubSkillResult[] }>>(),
  'clawhub:install': request<(skill: { slug: string; version?: string; force?: boolean }) => Outcome>(),
  'clawhub:uninstall': request<(skill: { slug: string }) => Outcome>(),
  'clawhub:list': request<() => Outcome<{ results: ClawHubInstalledSkill[] }>>(),
  'clawhub:openSkillReadme': request<(slug: string) => Outcome>(),
  'uv:check': request<() => boolean>(),
  'uv:install-all': request<() => Outcome>(),
  'skill:updateConfig': request<(update: { skillKey: string } & SkillConfigUpdate) => Outcome>(),
  'skill:getConfig': request<(skillKey: string) => SkillConfigEntry | undefined>(),
  'skill:getAllConfigs': request<() => Record<string, SkillConfigEntry>>(),
  'log:writeFromRenderer': request<(entry: RendererLogEntry) => void>(),
  'log:getRecent': request<(count?: number) => string[]>(),
  'log:readFile': request<(lines?: number) => string>(),
  'log:getFilePath': request<() => string | null>(),
  'log:getDir': request<() => string | null>(),
  'log:listFiles': request<() => LogFileInfo[]>(),
  'meetingHud:setVisible': request<(visible: boolean) => { ok: true }>(),
  'meetingHud:setOverlayVisible': request<(visible: boolean) => { ok: true }>(),
  'meetingHud:enterCompactMode': request<() => { ok: true } | { ok: false; reason: 'no-active-meeting' }>(),
  'meetingHud:exitCompactMode': request<() => { ok: true }>(),
  'meetingHud:syncState': request<(state: Partial<MeetingHudState>) => { ok: boolean }>(),
  /** A text of `writeMeetingHudAction`. This and the next two are for the floating window alone. */
  'meetingHud:userAction': request<(action: string) => { ok: boolean }>(),
  'meetingHud:setContentSize': request<(size: { width: number; height: number }) => { ok: boolean }>(),
  'meetingHud:setPickerOpen': request<(open: boolean) => { ok: boolean }>(),
  'update:version': request<() => string>(),
  'update:install': request<() => Outcome>(),
  'update:cancelAutoInstall': request<() => Done>(),
  'update:downloadFile':
    request<
      (url: string, filename: string, expectedSize: number, expectedDigest: string) => OtaDownloadResult
    >(),
  'update:status': unanswered,
  'update:check': unanswered,
  'update:download': unanswered,
  'update:setChannel': unanswered,
  'update:setAutoDownload': unanswered,
  'system:getArchitecture': request<() => SystemArchitectureInfo>(),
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
  // The changed task, or whatever else the runtime answers.
  'cron:create': request<(input: CronJobInput) => unknown>(),
  'cron:update': request<(id: string, changes: CronJobInput) => unknown>(),
  'cron:delete': request<(id: string) => unknown>(),
  'cron:toggle': request<(id: string, enabled: boolean) => unknown>(),
  'cron:trigger': request<(id: string) => unknown>(),
  'file:stage': request<(paths: string[]) => StagedFile[]>(),
  'file:stageBuffer': request<(file: StageBufferRequest) => StagedFile>(),
  'file:saveToDownloads': request<(file: { fileName: string; data: Uint8Array }) => SaveResult>(),
  'file:downloadRemoteToSaveAs': request<(file: RemoteSaveRequest) => SaveResult>(),
  'media:getThumbnails': request<(files: ThumbnailRequest[]) => Thumbnails>(),
  'media:saveImage': request<(image: SaveImageRequest) => SaveResult>(),
  'session:delete': request<(sessionKey: string) => Outcome>(),
  'biometric:isAvailable': request<() => boolean>(),
  'biometric:authenticate': request<(prompt?: string) => boolean>(),
  'biometric:saveCredential': request<(email: string, password: string) => boolean>(),
  /** Answers once, within a minute after a confirmed `biometric:authenticate`. */
  'biometric:getCredential': request<() => SavedCredential | null>(),
  /** With an e-mail address only the credential of that account. */
  'biometric:clearCredential': request<(email?: string) => boolean>(),
  'biometric:isEnabled': request<() => boolean>(),
  'enable-loopback-audio': request<() => void>(),
  'disable-loopback-audio': request<() => void>(),
  'usbxu:native': request<(call?: UsbNativeRequest) => UsbNativeReply>(),
}

/** The service process answers it although no page may call it: once every handler stands. */
export const IPC_HANDLERS_READY_CHANNEL = 'main:wait-ipc-handlers-ready'

export type Requests = typeof requests
export interface InternalRequests {
  [IPC_HANDLERS_READY_CHANNEL]: () => void
}
export type RequestChannel = keyof Requests
export type Reply<C extends RequestChannel> = Awaited<ReturnType<Requests[C]>>

interface PushEvent<Args extends unknown[]> {
  /** Whether a page may also listen for the next one only. */
  once: boolean
  /** Carries the types; never set. */
  args?: Args
}
const push = <Args extends unknown[]>(): PushEvent<Args> => ({ once: false })
const pushOnce = <Args extends unknown[]>(): PushEvent<Args> => ({ once: true })

/** What the service process tells a page unasked. */
export const events = {
  'gateway:status-changed': pushOnce<[GatewayStatus]>(),
  'gateway:message': pushOnce<[unknown]>(),
  'gateway:notification': pushOnce<[unknown]>(),
  'gateway:channel-status': pushOnce<[unknown]>(),
  'gateway:chat-message': pushOnce<[unknown]>(),
  /** A picture, a PNG in Base64, and what it says. */
  'channel:whatsapp-qr': push<[{ qr: string; raw: string }]>(),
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
  /** The tray's "Check for Updates". */
  'update:check': push<[]>(),
  'cron:updated': push<[unknown]>(),
  'oauth:code': pushOnce<[SignInSubject & SignInPrompt]>(),
  'oauth:success': pushOnce<[SignInSubject & Done]>(),
  'oauth:error': pushOnce<[SignInSubject & { message: string }]>(),
  'openclaw:cli-installed': push<[string]>(),
  'meeting-hud-state': push<[MeetingHudState]>(),
  'meeting-hud-action': push<[string]>(),
  'meeting-hud-chrome-mode': push<[MeetingHudChromeMode]>(),
  'meeting-hud-dismiss-pickers': push<[]>(),
  'network-status': push<[boolean]>(),
  /** Connections from before are dead, and don't say so. */
  'network-changed': push<[]>(),
  /** Closed by the system's own button or key. While a meeting is being recorded, the page decides. */
  'window:closing': push<[recording: boolean]>(),
  'usbxu:hotplug': push<[UsbHotplugEvent]>(),
}

/** Sent to the main window, but no page can listen for them. */
export interface UnheardEvents {
  'gateway:starting': [{ costMs: number }]
  'gateway:ready': [{ costMs: number }]
}

export type EventChannel = keyof typeof events
export type EventArgs<E extends EventChannel> = NonNullable<(typeof events)[E]['args']>
