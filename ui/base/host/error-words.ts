import { errorText } from '#contract/error-text'
import { getTranslator } from '../i18n/i18n'

/** Errors of the service process and the gateway, and the texts that users read instead. Named groups go into the text. */
const KNOWN_REASONS = [
  [/^Gateway (not connected|stopped)/, 'gateway.warning'],
  [/^RPC timeout: /, 'errors.timeout'],
  [/^(?<path>.+) holds no valid JSON$/, 'errors.invalidJson'],
  [/^(?<path>.+) can't be read: (?<reason>.+)$/, 'errors.unreadableFile'],
  [/^(?<path>.+) is read-only$/, 'errors.readOnlyFile'],
  [/^(?<path>.+) isn’t encoded in UTF-8$/, 'errors.otherEncoding'],
  [/^A quote is left open in (?<path>.+)$/, 'errors.openQuote'],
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

/** The reason of a failure, in words for the user. */
export const errorWords = (error: unknown): string => knownWords(error) ?? withoutKind(error)

/** As `errorWords`; undefined for a reason that has no text in the user's language. */
export function knownWords(error: unknown): string | undefined {
  const words = withoutKind(error)
  for (const [reason, key] of KNOWN_REASONS) {
    const found = reason.exec(words)
    if (found) return getTranslator()(key, found.groups)
  }
  return undefined
}

/** Removes the "Error: " or "TypeError: " that the service process puts before a message. */
export const withoutKind = (error: unknown): string => errorText(error).replace(/^(\w*Error: )+/, '')
