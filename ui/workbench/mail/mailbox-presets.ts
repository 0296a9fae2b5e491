import { MAIL_PROVIDER_IDS, mailProviderAddresses, type MailProviderId } from '#contract/mail-assistant'

/** The usual settings of a mail provider, and the help that the user needs to connect to it. */
export interface MailboxPreset {
  label: string
  smtpPort: string
  smtpSecure: string
  /** One code serves for receiving and for sending. */
  hasAuthCode: boolean
  helpText: string
  /** How to get the code or password for other programs. */
  guide: { title: string; steps: string[]; links: { label: string; address: string }[] }
}

const gmail = mailProviderAddresses('gmail')
const outlook = mailProviderAddresses('outlook')
const qq = mailProviderAddresses('qq')
const COPY_BACK = '把授权码复制回来，Kelvane 会同时写入收信和发信配置。'

/** The presets of 163 and 126, two services of one company that differ little. */
const netease = (id: '163' | '126', helpText: string): MailboxPreset => ({
  label: `${id} 邮箱`,
  smtpPort: '465',
  smtpSecure: 'true',
  hasAuthCode: true,
  helpText,
  guide: {
    title: `如何在 ${id} 邮箱里开启协议并生成授权码`,
    steps: [
      `打开 ${id} 邮箱网页版，进入“设置”。`,
      '在“客户端授权密码”或“POP3/SMTP/IMAP”设置中开启 IMAP/SMTP 服务。',
      '新建一份客户端授权密码。',
      '把授权密码复制回来，Kelvane 会同时写入 IMAP 和 SMTP。',
    ],
    links: [
      { label: `打开 ${id} 邮箱网页版`, address: mailProviderAddresses(id).webMail },
      { label: '打开网易授权码帮助', address: mailProviderAddresses(id).help },
    ],
  },
})

const PRESETS: Record<MailProviderId, MailboxPreset> = {
  gmail: {
    label: 'Gmail',
    smtpPort: '587',
    smtpSecure: 'false',
    hasAuthCode: false,
    helpText: '建议使用 Gmail 应用专用密码，不要直接使用账户密码。',
    guide: {
      title: '如何获取 Gmail 应用专用密码',
      steps: [
        '为你的 Google 账号开启两步验证。',
        '在账号的安全设置里找到“应用专用密码”。',
        '为邮件客户端新建一份应用专用密码，并填入下面的两个密码框。',
      ],
      links: [
        { label: '打开 Gmail', address: gmail.webMail },
        { label: '打开 Google 账号安全页', address: gmail.help },
      ],
    },
  },
  outlook: {
    label: 'Outlook',
    smtpPort: '587',
    smtpSecure: 'false',
    hasAuthCode: false,
    helpText: '建议使用应用密码或管理员允许的授权凭据。',
    guide: {
      title: '如何准备 Outlook 登录凭据',
      steps: [
        '登录 Outlook 网页版或 Microsoft 账号的安全中心。',
        '如果已开启两步验证，请新建一份应用密码。',
        '如果是公司账号并且停用了基本身份验证，请先向管理员确认能否使用 IMAP 和 SMTP。',
      ],
      links: [
        { label: '打开 Outlook 网页版', address: outlook.webMail },
        { label: '打开 Microsoft 账号安全页', address: outlook.help },
      ],
    },
  },
  qq: {
    label: 'QQ 邮箱',
    smtpPort: '587',
    smtpSecure: 'false',
    hasAuthCode: true,
    helpText: '推荐先去 QQ 邮箱网页版开启 IMAP/SMTP，再复制同一份授权码回来即可。',
    guide: {
      title: '如何在 QQ 邮箱里开启 IMAP/SMTP 并生成授权码',
      steps: [
        '打开 QQ 邮箱网页版，进入“设置”。',
        '在“账户”页找到“POP3/IMAP/SMTP/Exchange/CardDAV/CalDAV 服务”。',
        '开启 IMAP/SMTP，并按提示完成短信等验证，随后会得到一份授权码。',
        COPY_BACK,
      ],
      links: [{ label: '打开 QQ 邮箱网页版', address: qq.webMail }],
    },
  },
  '163': netease('163', '推荐先打开官方帮助页和邮箱网页版，生成一份客户端授权码后直接粘贴回来。'),
  '126': netease('126', '推荐先打开 126 邮箱网页版，生成一份客户端授权码后直接粘贴回来。'),
  custom: {
    label: '自定义',
    smtpPort: '587',
    smtpSecure: 'false',
    hasAuthCode: false,
    helpText: '请根据你的邮件服务商手动填写 IMAP/SMTP 服务器配置。',
    guide: {
      title: '自定义邮箱服务商准备清单',
      steps: [
        '确认服务商提供 IMAP 收信和 SMTP 发信。',
        '优先使用授权码或应用专用密码，而不是登录密码。',
        '准备好 IMAP 和 SMTP 的服务器地址、端口以及 TLS/SSL 要求。',
      ],
      links: [],
    },
  },
}

export const findMailboxPreset = (id: MailProviderId): MailboxPreset => PRESETS[id]

export const MAILBOX_PROVIDERS = MAIL_PROVIDER_IDS.map(id => ({ value: id, label: PRESETS[id].label }))
