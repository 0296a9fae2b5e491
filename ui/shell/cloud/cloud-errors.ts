import { getTranslator, i18n } from '../i18n/i18n'

/** The cloud's business codes and their texts under `common:errors`. */
const KEY_OF_CODE: Record<number, string> = {
  401: 'needReLogin',
  600: 'serverError',
  10000: 'param',
  10001: 'wrongEmailFormat',
  10002: 'emailAlreadyExists',
  10003: 'invalidCaptchaImage',
  10004: 'emailSendTooFrequent',
  10005: 'invalidCaptchaCode',
  10007: 'emailNotFound',
  10008: 'wrongPassword',
  10009: 'mobileAlreadyExists',
  10010: 'smsSendTooFrequent',
  10011: 'mobileNotFound',
  10013: 'invalidResetTicket',
  10014: 'emailNotMatch',
  10015: 'wrongMobileFormat',
  20000: 'serverError',
  20001: 'param',
  30000: 'mysql',
  30001: 'redis',
  30002: 'sendEmail',
  30003: 'sendSMS',
}

/** The address follows this text, so what remains of the message is kept. */
const CODE_SENT_TO = '验证码已发送至'

/** The cloud answers in Chinese; the first text that a message contains gives its translation. */
const TRANSLATIONS: Record<string, [chinese: string, translation: string][]> = {
  en: [
    ['请输入有效的邮箱地址', 'Please enter a valid email address'],
    ['密码至少 8 位', 'Password must be at least 8 characters'],
    ['图形验证码错误，请重新输入', 'Captcha error, please try again'],
    [CODE_SENT_TO, 'Verification code sent to'],
    ['请输入完整的 4 位验证码', 'Please enter the complete 4-digit code'],
    ['登录成功，欢迎回来！', 'Login successful, welcome back!'],
    ['注册成功，欢迎加入！', 'Registration successful, welcome!'],
    ['网络错误', 'Network error'],
    ['请求超时', 'Request timeout'],
    ['未授权', 'Unauthorized'],
    ['无权访问', 'Forbidden'],
    ['资源不存在', 'Resource not found'],
    ['服务器错误', 'Server error'],
    ['操作失败', 'Operation failed'],
    ['业务处理失败', 'Operation failed'],
  ],
  ja: [
    ['请输入有效的邮箱地址', '有効なメールアドレスを入力してください'],
    ['密码至少 8 位', 'パスワードは最低 8 文字必要です'],
    ['图形验证码错误，请重新输入', 'キャプチャエラー、再入力してください'],
    [CODE_SENT_TO, '認証コードを送信しました'],
    ['请输入完整的 4 位验证码', '4 桁の認証コードを完全に入力してください'],
    ['登录成功，欢迎回来！', 'ログイン成功、おかえりなさい！'],
    ['注册成功，欢迎加入！', '登録成功、ようこそ！'],
    ...[
      'ネットワークエラー',
      'リクエストタイムアウト',
      '未認証',
      'アクセス禁止',
      'リソースが見つかりません',
      'サーバーエラー',
      '操作失敗',
    ].map((text): [string, string] => [text, text]),
    ['业务处理失败', '操作に失敗しました'],
  ],
}

/** For messages without a code or translation: the first row with a word of the message decides. */
const KEY_BY_WORDS: [key: string, words: string[]][] = [
  ['httpError', ['HTTP']],
  ['networkError', ['网络', 'network']],
  ['timeout', ['超时', 'timeout']],
  ['unauthorized', ['授权', 'unauthorized']],
  ['forbidden', ['無権', 'forbidden']],
  ['notFound', ['存在しない', 'not found']],
  ['serverError', ['サーバー', 'server']],
  ['businessError', ['業務', '业务']],
  ['apiError', ['インターフェース']],
]

export const getUiLanguage = (): string => i18n.resolvedLanguage || i18n.language || 'zh'

/** What the user reads for a failure that the cloud described with a message and perhaps a code. */
export function localizeCloudError(message: string, code?: number): string {
  const translate = getTranslator('common')
  const text = (key: string) => translate(`errors.${key}`, { defaultValue: message, status: code })

  const keyOfCode = code ? KEY_OF_CODE[code] : undefined
  if (keyOfCode) return text(keyOfCode)

  const language = getUiLanguage()
  if (language.startsWith('zh')) return message

  const known = TRANSLATIONS[language]?.find(([chinese]) => message.includes(chinese))
  if (known?.[0] === CODE_SENT_TO) return `${known[1]} ${message.replace(CODE_SENT_TO, '').trim()}`
  if (known) return known[1]

  const keyByWords = KEY_BY_WORDS.find(([, words]) => words.some(word => message.includes(word)))?.[0]
  return keyByWords ? text(keyByWords) : message
}
