/**
 * Errors of the service process and the gateway that a person can meet, and the texts that users read instead. Named
 * groups go into the text.
 */
export const KNOWN_REASONS = [
  [/^Gateway (not connected|stopped)/, 'common:gateway.warning'],
  [/^RPC timeout: /, 'common:errors.timeout'],

  [/^(?<path>.+) holds no valid JSON$/, 'reasons:invalidJson'],
  [/^(?<path>.+) can't be read: (?<reason>.+)$/, 'reasons:unreadableFile'],
  [/^(?<path>.+) is read-only$/, 'reasons:readOnlyFile'],
  [/^(?<path>.+) isn’t encoded in UTF-8$/, 'reasons:otherEncoding'],
  [/^A quote is left open in (?<path>.+)$/, 'reasons:openQuote'],
  [/^(?<path>.+) is written by another program all the time$/, 'reasons:busyFile'],
  [/\bENOSPC\b/, 'reasons:diskFull'],
  [/^The secure storage is unavailable/, 'reasons:secureStorage'],

  [/^fetch failed$/, 'reasons:offline'],
  [/^(?<host>\S+) can't be reached \((?<reason>.+)\)$/, 'reasons:unreachable'],
  [/^Another program holds port (?<port>\d+)/, 'reasons:portTaken'],
  [/^Port (?<port>\d+) is in use by another process/, 'reasons:portTaken'],
  [/^Another user of this computer runs a gateway on port (?<port>\d+)/, 'reasons:otherUsersGateway'],
  [/^OpenClaw (package|entry script) not found/, 'reasons:noRuntime'],
  [/^Gateway (process exited before becoming ready|failed to start after)/, 'reasons:gatewayFailed'],

  [/^OAuth login timed out/, 'reasons:signInTimeout'],
  [/ OAuth timed out waiting for authorization/, 'reasons:signInTimeout'],
  [/ token exchange failed(?: \(\d+\))?: (?<reason>.+)$/i, 'reasons:signInFailed'],
  [/^API key is required$/, 'reasons:keyRequired'],
  [/^No model provider answers at this address$/, 'reasons:noProviderThere'],

  [/^Connection error(?: when validating bot token)?: (?<reason>.+)$/, 'reasons:connectionError'],
  [/^Bot token is required$/, 'reasons:noBotToken'],
  [/^At least one allowed user ID is required$/, 'reasons:noAllowedUser'],
  [/^Invalid bot token/, 'reasons:badBotToken'],
  [/^The provided token belongs to a user account/, 'reasons:userToken'],
  [/^The \S+ bot .+ is already bound to another agent/, 'reasons:botTaken'],
  [/^Logged out$/, 'reasons:whatsappLoggedOut'],
  [/^(WhatsApp doesn't answer|Connection failed after multiple retries)$/, 'reasons:whatsappSilent'],
  [/^This version of Kelvane can't connect to WhatsApp$/, 'reasons:whatsappMissing'],
  [/^ClawHub timed out/, 'reasons:registrySilent'],
  [/^(Agent ".+"|Provider account) not found$/, 'reasons:gone'],

  // The mail routes answer in Chinese.
  [/^未找到技能目录：/, 'mail:errors.noSkill'],
  [/^未找到脚本文件：(?<path>.+)$/, 'mail:errors.noScript'],
  [/^执行超时（(?<seconds>\d+)s）$/, 'mail:errors.timeout'],
  [/^邮件助手依赖未安装：(?<names>.+)$/, 'mail:errors.packagesMissing'],
  [/^邮箱配置不完整/, 'mail:errors.incomplete'],
  [/^(?<key>\w+) 不能包含换行。$/, 'mail:errors.lineBreak'],
  [/^(?<key>\w+) 含有无法写入 \.env 文件的字符组合。$/, 'mail:errors.unwritable'],
  [/退出码 (?<code>\d+)$/, 'mail:errors.exitCode'],
  [/^技能要求的依赖名称无效：(?<names>.+)$/, 'mail:errors.badPackages'],
  [/^无法启动依赖安装命令 \(.+\): (?<reason>.+)$/s, 'mail:errors.noNpm'],
] as const
