/**
 * Why something fails in the service process. Each row has a text of the same name in every language
 * (`ui/base/i18n/LANGUAGE/reasons.ts`; the compiler names those that lack it) and holds the sentences with that meaning:
 * ours, with names in the place of values, and patterns for what other programs write.
 */
export const REASONS = {
  gatewayOff: ['Gateway not connected', 'Gateway stopped'],
  gatewaySilent: ['RPC timeout: {method}'],
  gatewayFailed: [
    'Gateway process exited before becoming ready (code={code})',
    'Gateway failed to start after {count} retries (port {port})',
  ],
  gatewayBroken: ['Gateway startup failed: {reason}'],
  gatewayLost: ['Failed to reconnect after maximum attempts'],
  otherUsersGateway: ['Another user of this computer runs a gateway on port {port}'],
  portTaken: ['Another program holds port {port}', 'Port {port} is in use by another process. {advice}'],
  noRuntime: [
    'OpenClaw package not found',
    'OpenClaw package not found at: {path}',
    'OpenClaw entry script not found at {path}',
    'OpenClaw entry script not found at: {path}',
  ],

  invalidJson: ['{path} holds no valid JSON'],
  unreadableFile: ["{path} can't be read: {reason}"],
  notAFile: ['Not a file: {path}'],
  readOnlyFile: ['{path} is read-only'],
  otherEncoding: ['{path} isn’t encoded in UTF-8'],
  otherForm: [
    '"{section}" in openclaw.json holds something else than {form}',
    '"{section}" in openclaw.json includes another file',
  ],
  openQuote: ['A quote is left open in {path}'],
  busyFile: ['{path} is written by another program all the time'],
  taskRunning: [/^already-running$/],
  fileInDownload: ['This file is being downloaded already'],
  diskFull: [/\bENOSPC\b/],
  secureStorage: ['The secure storage is unavailable'],

  offline: [/^fetch failed$/],
  notFound: [/^Not Found$/],
  downloadSilent: ['download stalled', 'download first-byte timeout'],
  downloadBroken: [
    'Download failed with status {status}',
    'download incomplete: {bytes}/{total}',
    'download empty',
  ],
  connectionError: ['Connection error: {reason}', 'Connection error when validating bot token: {reason}'],

  keyRequired: ['API key is required'],
  baseUrlRequired: ['Base URL is required for provider "{provider}" validation'],
  invalidKey: ['Invalid API key', 'Invalid API key ({code})'],
  keyNotStored: ['Failed to store API key: {reason}'],
  changeWaits: ["The agent runtime doesn't take credentials at present"],
  noProviderThere: ['No model provider answers at this address'],
  runtimeKeyTaken: ['Another account has the runtime key "{key}" already'],
  signInTimeout: [
    'OAuth login timed out.',
    'OAuth login timed out. The browser did not redirect back. Check if localhost:8085 is blocked.',
    '{provider} OAuth timed out waiting for authorization.',
  ],
  signInUnused: ["Agents can't use a sign-in at {provider}"],
  signInDeclined: [/^access_denied$/],
  signInFailed: [
    'OAuth error: {reason}',
    'OpenAI token exchange failed ({status}): {reason}',
    'Token exchange failed: {reason}',
    '{provider} OAuth failed: {reason}',
    'MiniMax OAuth authorization failed: {reason}',
    'Qwen device authorization failed: {reason}',
  ],

  noBotToken: ['Bot token is required'],
  noAllowedUser: ['At least one allowed user ID is required'],
  badBotToken: ['Invalid bot token', 'Invalid bot token. Please check and try again.'],
  badCredentials: [/^(401: )?Unauthorized$/],
  userToken: ['The provided token belongs to a user account, not a bot. Please use a bot token.'],
  botTaken: [
    'The {channel} bot ({bot}) is already bound to another agent (account: {account}). Each agent must use a unique bot.',
  ],
  telegramProxy: ["Telegram's proxy stays as it was, since {path} can't be changed"],
  discordError: [
    'Discord API error: {status}',
    'Failed to verify guild ID: Discord API returned {status}',
    'Failed to verify channel ID: Discord API returned {status}',
  ],
  idNotChecked: ['Could not verify guild ID: {reason}', 'Could not verify channel ID: {reason}'],
  noServerAccess: [
    'Cannot access guild (server) with ID "{id}". Make sure the bot has been invited to this server.',
  ],
  noChannelAccess: [
    'Cannot access channel with ID "{id}". Make sure the bot has permission to view this channel.',
  ],
  channelElsewhere: [
    'Channel "{name}" does not belong to the specified guild. It belongs to a different server.',
  ],
  noChannelPlugin: [
    'Bundled {label} plugin mirror not found. Checked: {path}',
    'Failed to install bundled {label} plugin mirror',
  ],
  pluginNotFetched: [
    'The agent runtime has fetched no plugin for {channel}',
    // The runtime tries the plugin for Feishu that the application once brought along only where it has none of its own.
    'Plugin openclaw-lark failed: {details}',
  ],
  pluginNotLoaded: ["The agent runtime can't load the plugin {label}", 'Plugin {label} failed: {details}'],
  unknownChannel: ['unknown channel id: {channel}'],
  configRefused: ['The agent runtime refuses "{place}" in openclaw.json: {reason}'],
  whatsappLoggedOut: ['Logged out'],
  whatsappSilent: ["WhatsApp doesn't answer", 'Connection failed after multiple retries'],
  // Below the sentences that may end with these: the host or platform would begin with their words.
  platformUnreadable: ['{platform}’s answer can’t be read'],
  unreachable: ["{host} can't be reached ({cause})"],
  hostSilent: ["{host} doesn't answer"],
  whatsappMissing: ["This version of Kelvane can't connect to WhatsApp"],

  registrySilent: ['ClawHub timed out after {seconds}s'],
  noTranscript: ['Cannot resolve file for session: {session}'],
  gone: ['Agent "{id}" not found', 'Provider account not found'],
  mainAgentStays: ['The main agent cannot be deleted'],

  noMailSkill: ['未找到技能目录：{name}'],
  noMailScript: ['未找到脚本文件：{path}'],
  timedOut: ['执行超时（{seconds}s）', 'Timed out after {seconds}000ms'],
  mailPackagesMissing: ['邮件助手依赖未安装：{names}'],
  mailboxIncomplete: ['邮箱配置不完整，请先完成 IMAP/SMTP 配置后再测试。'],
  lineBreak: ['{key} 不能包含换行。'],
  unwritable: ['{key} 含有无法写入 .env 文件的字符组合。'],
  exitCode: ['进程退出码 {code}', '{npm} install 失败，退出码 {code}'],
  badPackageNames: ['技能要求的依赖名称无效：{names}'],
  noNpm: ['无法启动依赖安装命令 ({npm}): {reason}'],
} as const satisfies Record<string, readonly (string | RegExp)[]>

export type Reason = keyof typeof REASONS
type Sentence = Extract<(typeof REASONS)[Reason][number], string>
type NamesIn<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | NamesIn<Rest> : never
type Values<Text> = NamesIn<Text> extends never ? [] : [Record<NamesIn<Text>, string | number | null>]

const NAME = /{(\w+)}/g

/** One of our sentences, with its values. */
export function reasonText<Text extends Sentence>(sentence: Text, ...[values]: Values<Text>): string {
  const known: Record<string, unknown> = values ?? {}
  return sentence.replaceAll(NAME, (_, name: string) => String(known[name]))
}

const PATTERNS = Object.entries(REASONS).flatMap(([reason, sentences]) =>
  sentences.map(sentence => ({ reason: reason as Reason, pattern: patternOf(sentence) })),
)

function patternOf(sentence: string | RegExp): RegExp {
  if (sentence instanceof RegExp) return sentence
  const literal = sentence.replaceAll(/[.*+?^$()|[\]\\]/g, '\\$&')
  return new RegExp(`^${literal.replaceAll(NAME, '(?<$1>.+)')}$`, 's')
}

/** The row that a message belongs to, and the values in it. */
export function findReason(message: string): { reason: Reason; values: Record<string, string> } | undefined {
  for (const { reason, pattern } of PATTERNS) {
    const found = pattern.exec(message)
    if (found) return { reason, values: { ...found.groups } }
  }
  return undefined
}
