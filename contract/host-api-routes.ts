/**
 * Every route of the service process's local HTTP API, except its event streams: what is sent along, and what it answers
 * when it doesn't refuse. The compiler checks the pages' calls against this table, and each handler in a `routeGroup`.
 */
import type { AgentsSnapshot } from './agents'
import type { AppSettings } from './app-settings'
import type { DoctorRunResult } from './doctor'
import type {
  SaveImageRequest,
  SaveResult,
  StageBufferRequest,
  StagedFile,
  ThumbnailRequest,
  Thumbnails,
} from './files'
import type { ChatSendWithMediaRequest, GatewayControlUi, GatewayHealth } from './gateway-requests'
import type { GatewayStatus } from './gateway-status'
import type { LogFileInfo } from './log'
import type {
  MailConfigStatus,
  MailConfigUpdate,
  MailDependencyStatus,
  MailTestResult,
} from './mail-assistant'
import type { ChannelForm, ChannelValidation, ChannelView } from './messaging-channels'
import type {
  KeyInfo,
  KeyValidationOptions,
  KeyValidationResult,
  LegacyProviderConfig,
  ProviderAccount,
  ProviderDefinition,
} from './providers'
import type { CronHistoryMessage, CronJobInput, CronJobView, DeliveryTargetOption } from './scheduled-tasks'
import type {
  ClawHubInstalledSkill,
  ClawHubSkillResult,
  SearchSkillProvider,
  SkillConfigEntry,
  SkillConfigUpdate,
} from './skills'
import type { TokenUsageEntry } from './token-usage'

/**
 * The literal true sets this apart from the false of `HostApiRefusal`, so testing `success`
 * narrows a union of the two. Without an argument the answer is just `{ success: true }`, because
 * `object` adds no fields.
 */
type Done<Result = object> = { success: true } & Result

/** An account of a messaging channel. */
interface ChannelAccount {
  channelType: string
  accountId: string
}
interface AccountChoice {
  /** Without it the main agent's account is meant. */
  accountId?: string | undefined
}
/**
 * Only the key is required. The added `| undefined` lets a caller pass on a value it may not have,
 * even when the compiler tells a missing field from an undefined one.
 */
type SkillFolder = { skillKey: string; slug?: string | undefined; baseDir?: string | undefined }
/** `noChange` tells that everything stood there already. */
type Change<Result = object> = Done<Result & { noChange?: true }>

/** A page's request to the cloud, which the page may not reach itself. */
export interface CloudRequest {
  method: string
  url: string
  /**
   * One string for each name, so a header can't be listed twice.
   */
  headers: Record<string, string>
  /**
   * Text or nothing: unlike the answer's body, this one has no field for an encoding, so raw bytes
   * can't be marked as such.
   */
  body?: string | null
  /** The answer's body may be any bytes, and comes in Base64. */
  binaryResponse?: boolean
  /**
   * Milliseconds. It is required here, while a chat message with media may leave its time limit
   * out.
   */
  timeoutMs: number
}

/**
 * This stands inside `Done`, so two results lie side by side: `success` tells that the cloud
 * answered, `ok` what it answered. A 404 arrives as `success: true, ok: false, status: 404`, and a
 * caller that tests only `success` would take it for a good answer.
 */
interface CloudAnswer {
  /** The status is from 200 to 299. */
  ok: boolean
  status: number
  /**
   * A record has one string for each name, so a header that came several times can't stand here as
   * separate entries.
   */
  headers: Record<string, string>
  body: string
  /**
   * Tells how `body` is to be read, and has to be looked at before it. The bytes of "OK" are "OK"
   * as utf8 but "T0s=" as base64.
   */
  bodyEncoding: 'utf8' | 'base64'
}

/**
 * Many answers have no `success` at all, such as the settings or the list of cron jobs, so a
 * refusal is known by `success` being false, not by true being absent. The failed forms of
 * `MailTestResult` and `MailDependencyStatus` fit this shape too; they also carry a `message`.
 */
export interface HostApiRefusal {
  success: false
  error: string
}

/** In an address "*" stands for a part that the caller fills in. Any route may also answer a `HostApiRefusal`. */
export interface HostApiRoutes {
  'GET /api/auth/session': { answer: { token: string | null; user: unknown } }
  'PUT /api/auth/session': { body: { token: string; user: unknown }; answer: Done }
  'DELETE /api/auth/session': { answer: Done }

  /** The answer is the cloud's, whatever its status is. A refusal means that the cloud hasn't answered. */
  'POST /api/http-proxy': { body: CloudRequest; answer: Done<CloudAnswer> | HostApiRefusal }

  'GET /api/settings': { answer: AppSettings }
  'PUT /api/settings': { body: Partial<AppSettings>; answer: Done }
  'GET /api/settings/*': { answer: { value: unknown } }
  'PUT /api/settings/*': { body: { value: unknown }; answer: Done }
  'POST /api/settings/reset': { answer: Done<{ settings: AppSettings }> }
  'POST /api/settings/language/reset': { answer: Done<{ language: string; languageManuallySet: false }> }

  'GET /api/app/gateway-info': { answer: { wsUrl: string; token: string; port: number } }
  'POST /api/app/openclaw-doctor': { body: Pick<DoctorRunResult, 'mode'>; answer: DoctorRunResult }
  'GET /api/gateway/status': { answer: GatewayStatus }
  'GET /api/gateway/health': { answer: GatewayHealth }
  'POST /api/gateway/start': { answer: Done }
  'POST /api/gateway/stop': { answer: Done }
  'POST /api/gateway/restart': { answer: Done }
  'GET /api/gateway/control-ui': { answer: Done<GatewayControlUi> }
  /** `result` is the runtime's answer. */
  'POST /api/chat/send-with-media': { body: ChatSendWithMediaRequest; answer: Done<{ result: unknown }> }
  'POST /api/sessions/delete': { body: { sessionKey: string }; answer: Done }

  'GET /api/agents': { answer: Done<AgentsSnapshot> }
  'POST /api/agents': { body: { name: string; inheritWorkspace?: boolean }; answer: Done<AgentsSnapshot> }
  'PUT /api/agents/*': { body: { name: string }; answer: Done<AgentsSnapshot> }
  'DELETE /api/agents/*': { answer: Done<AgentsSnapshot> }
  'PUT /api/agents/*/channels/*': { answer: Done<AgentsSnapshot> }
  'DELETE /api/agents/*/channels/*': { answer: Done<AgentsSnapshot> }

  'GET /api/channels/configured': { answer: Done<{ channels: string[] }> }
  'GET /api/channels/accounts': { answer: Done<{ channels: ChannelView[] }> }
  /** Without an account id, the recipients of the channel's default account. */
  'GET /api/channels/targets': {
    /**
     * The query is required as a whole because `channelType` is. Routes whose query fields can all
     * be left out mark the query itself as optional.
     */
    query: { channelType: string; accountId?: string | undefined }
    answer: Done<{ targets: DeliveryTargetOption[] }>
  }
  'PUT /api/channels/default-account': { body: ChannelAccount; answer: Done }
  'PUT /api/channels/binding': { body: ChannelAccount & { agentId: string }; answer: Done }
  'DELETE /api/channels/binding': { body: ChannelAccount; answer: Done }
  'POST /api/channels/config/validate': { body: { channelType: string }; answer: Done<ChannelValidation> }
  'POST /api/channels/credentials/validate': {
    /**
     * The form's values come along with the request, while the route above names only the
     * channel's type.
     */
    body: { channelType: string; config: ChannelForm }
    answer: Done<ChannelValidation>
  }
  'POST /api/channels/whatsapp/start': { body: AccountChoice; answer: Done }
  'POST /api/channels/whatsapp/cancel': { answer: Done }
  'POST /api/channels/config': {
    /**
     * The account id is optional, and `AccountChoice` tells which account is meant without it. The
     * routes for the default account and the binding take a `ChannelAccount`, where the id must be
     * given.
     */
    body: AccountChoice & { channelType: string; config: ChannelForm }
    answer: Change
  }
  'PUT /api/channels/config/enabled': { body: { channelType: string; enabled: boolean }; answer: Done }
  'GET /api/channels/config/*': {
    query?: AccountChoice
    /**
     * `values` may be missing although the call succeeded, so a caller has to cope with `{
     * success: true }` alone.
     */
    answer: Done<{ values?: Record<string, string> | undefined }>
  }
  /** Without an account id, the whole channel is deleted. */
  'DELETE /api/channels/config/*': { query?: { accountId?: string | undefined }; answer: Done }

  'GET /api/cron/session-history': {
    /**
     * A number in a query travels as text in the address, unlike one in a JSON body.
     */
    query: { sessionKey: string; limit: number }
    answer: { messages: CronHistoryMessage[] }
  }
  'GET /api/cron/jobs': { answer: CronJobView[] }
  // Changes of tasks answer what the agent runtime has answered: mostly the changed task.
  'POST /api/cron/jobs': { body: CronJobInput; answer: Partial<CronJobView> }
  'PUT /api/cron/jobs/*': { body: CronJobInput; answer: Partial<CronJobView> }
  'DELETE /api/cron/jobs/*': { answer: object }
  'POST /api/cron/toggle': { body: { id: string; enabled: boolean }; answer: object }
  'POST /api/cron/trigger': { body: { id: string }; answer: object }

  'GET /api/mail-assistant/config': { answer: MailConfigStatus }
  'PUT /api/mail-assistant/config': { body: MailConfigUpdate; answer: MailConfigStatus }
  'POST /api/mail-assistant/test-imap': { answer: MailTestResult }
  'POST /api/mail-assistant/test-smtp': { answer: MailTestResult }
  'GET /api/mail-assistant/dependencies': { answer: MailDependencyStatus }
  'POST /api/mail-assistant/dependencies/install': { answer: MailDependencyStatus }

  'GET /api/provider-vendors': { answer: readonly ProviderDefinition[] }
  'GET /api/provider-accounts': { answer: (ProviderAccount & KeyInfo)[] }
  'POST /api/provider-accounts': {
    /**
     * The key travels beside the account, not as one of its updates or fields, and the answer has
     * no place for it.
     */
    body: { account: ProviderAccount; apiKey?: string | undefined }
    answer: Done<{ account: ProviderAccount }>
  }
  'GET /api/provider-accounts/default': { answer: { accountId: string | null } }
  'PUT /api/provider-accounts/default': { body: { accountId: string }; answer: Change }
  'GET /api/provider-accounts/*': { answer: ProviderAccount | null }
  'PUT /api/provider-accounts/*': {
    body: { updates: Partial<ProviderAccount>; apiKey?: string | undefined }
    /**
     * The account comes back in either case, also together with `noChange`, so a caller can show
     * it without asking again.
     */
    answer: Change<{ account: ProviderAccount }>
  }
  /** With `apiKeyOnly` the account stays, and only its key is deleted. */
  'DELETE /api/provider-accounts/*': { query?: { apiKeyOnly: 1 }; answer: Done }
  'POST /api/providers/oauth/start': {
    body: { provider: string; accountId?: string; label?: string; region?: string }
    /**
     * The answer carries neither an account nor a key. A code goes in through the submit route
     * below, as a separate request.
     */
    answer: Done
  }
  'POST /api/providers/oauth/cancel': { answer: Done }
  'POST /api/providers/oauth/submit': { body: { code: string }; answer: Done }

  // The same accounts as records of the older form.
  'GET /api/providers': { answer: (LegacyProviderConfig & KeyInfo)[] }
  'GET /api/providers/default': { answer: { providerId: string | null } }
  'PUT /api/providers/default': { body: { providerId: string }; answer: Change }
  /** Asks the provider whether it takes a key. `providerId` names an account or a type of provider. */
  'POST /api/providers/validate': {
    body: { providerId: string; apiKey: string; options?: KeyValidationOptions }
    /**
     * The result isn't wrapped in `Done`, so its own fields tell whether the key was accepted.
     */
    answer: KeyValidationResult
  }
  'POST /api/providers': { body: { config: LegacyProviderConfig; apiKey?: string }; answer: Done }
  'GET /api/providers/*/api-key': { answer: { apiKey: string | null } }
  'GET /api/providers/*/has-api-key': { answer: { hasKey: boolean } }
  'GET /api/providers/*': { answer: LegacyProviderConfig | null }
  'PUT /api/providers/*': {
    body: { updates: Partial<LegacyProviderConfig>; apiKey?: string }
    /**
     * Unlike the newer route for accounts, this one doesn't send the changed record back; a caller
     * that needs it has to get it.
     */
    answer: Change
  }
  'DELETE /api/providers/*': { query?: { apiKeyOnly: 1 }; answer: Done }

  'GET /api/skills/configs': { answer: Record<string, SkillConfigEntry> }
  'PUT /api/skills/config': { body: { skillKey: string } & SkillConfigUpdate; answer: Done }
  'GET /api/search-skills/config': { answer: SearchSkillConfig }
  'PUT /api/search-skills/config': { body: { provider: string; apiKey: string }; answer: SearchSkillConfig }
  'POST /api/clawhub/search': {
    body: { query: string; limit?: number }
    answer: Done<{ results: ClawHubSkillResult[] }>
  }
  'POST /api/clawhub/install': { body: { slug: string; version?: string; force?: boolean }; answer: Done }
  'POST /api/clawhub/uninstall': { body: { slug: string; baseDir?: string }; answer: Done }
  'GET /api/clawhub/list': { answer: Done<{ results: ClawHubInstalledSkill[] }> }
  'POST /api/clawhub/open-readme': { body: SkillFolder; answer: Done }
  'POST /api/clawhub/open-path': { body: SkillFolder; answer: Done }

  'POST /api/files/stage-paths': { body: { filePaths: string[] }; answer: StagedFile[] }
  'POST /api/files/stage-buffer': { body: StageBufferRequest; answer: StagedFile }
  'POST /api/files/thumbnails': { body: { paths: ThumbnailRequest[] }; answer: Thumbnails }
  'POST /api/files/save-image': { body: SaveImageRequest; answer: SaveResult }

  'GET /api/logs': { query?: { tailLines: number }; answer: { content: string } }
  'GET /api/logs/dir': { answer: { dir: string | null } }
  'GET /api/logs/files': { answer: { files: LogFileInfo[] } }

  'GET /api/usage/recent-token-history': {
    query?: { limit?: number; content?: boolean }
    /**
     * A bare list has no field `success`, so a refusal differs from it by being a record.
     */
    answer: TokenUsageEntry[]
  }
  'GET /api/usage/content': {
    /**
     * The types are taken from `TokenUsageEntry`, so a page can pass on these three fields of an
     * entry from the route above, and a change of their types there reaches this query too.
     */
    query: Pick<TokenUsageEntry, 'agentId' | 'sessionId' | 'timestamp'>
    answer: { content: string }
  }
}

/**
 * Both reading and changing the search settings answer this, so a page has the new state after a
 * change without a second request. `success` is a plain boolean here, so testing it doesn't narrow
 * the type as it does with `Done`.
 */
interface SearchSkillConfig {
  success: boolean
  workspaceEnvPath: string
  providers: Record<string, SearchSkillProvider>
}

export type HostApiRoute = keyof HostApiRoutes
