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

/** In the cloud's message an e-mail address follows this text; it is kept behind the translation. */
const CODE_SENT_TO = '验证码已发送至'

/** The cloud's usual messages, which are Chinese: each with its dictionary key, and fixed texts for some languages. */
const KNOWN_MESSAGES: { chinese: string; key: string; [language: string]: string }[] = [
  {
    chinese: '请输入有效的邮箱地址',
    key: 'login:login.toast.invalidEmail',
    en: 'Please enter a valid email address',
    ja: '有効なメールアドレスを入力してください',
  },
  {
    chinese: '密码至少 8 位',
    key: 'login:login.toast.passwordTooShort',
    en: 'Password must be at least 8 characters',
    ja: 'パスワードは最低 8 文字必要です',
  },
  {
    chinese: '图形验证码错误，请重新输入',
    key: 'login:login.captchaError',
    en: 'Captcha error, please try again',
    ja: 'キャプチャエラー、再入力してください',
  },
  {
    chinese: CODE_SENT_TO,
    key: 'login:login.codeSent',
    en: 'Verification code sent to',
    ja: '認証コードを送信しました',
  },
  {
    chinese: '请输入完整的 4 位验证码',
    key: 'login:login.toast.incompleteCode',
    en: 'Please enter the complete 4-digit code',
    ja: '4 桁の認証コードを完全に入力してください',
  },
  {
    chinese: '登录成功，欢迎回来！',
    key: 'login:login.toast.loginSuccess',
    en: 'Login successful, welcome back!',
    ja: 'ログイン成功、おかえりなさい！',
  },
  {
    chinese: '注册成功，欢迎加入！',
    key: 'login:register.toast.registerSuccess',
    en: 'Registration successful, welcome!',
    ja: '登録成功、ようこそ！',
  },
  { chinese: '网络错误', key: 'errors.networkError', en: 'Network error' },
  { chinese: '请求超时', key: 'errors.timeout', en: 'Request timeout' },
  { chinese: '未授权', key: 'errors.unauthorized', en: 'Unauthorized' },
  { chinese: '无权访问', key: 'errors.forbidden', en: 'Forbidden' },
  { chinese: '资源不存在', key: 'errors.notFound', en: 'Resource not found' },
  { chinese: '服务器错误', key: 'errors.serverError', en: 'Server error' },
  { chinese: '操作失败', key: 'errors.businessError', en: 'Operation failed' },
  {
    chinese: '业务处理失败',
    key: 'errors.businessError',
    en: 'Operation failed',
    ja: '操作に失敗しました',
  },
]

/** A Japanese message that contains one of these is shortened to it. */
const JAPANESE_WORDS = [
  'ネットワークエラー',
  'リクエストタイムアウト',
  '未認証',
  'アクセス禁止',
  'リソースが見つかりません',
  'サーバーエラー',
  '操作失敗',
]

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

  const known = KNOWN_MESSAGES.find(({ chinese }) => message.includes(chinese))
  if (known) {
    const words = known[language] ?? translate(known.key)
    return known.chinese === CODE_SENT_TO ? `${words} ${message.replace(CODE_SENT_TO, '').trim()}` : words
  }
  const word = language === 'ja' && JAPANESE_WORDS.find(said => message.includes(said))
  if (word) return word

  const keyByWords = KEY_BY_WORDS.find(([, words]) => words.some(word => message.includes(word)))?.[0]
  return keyByWords ? text(keyByWords) : message
}
