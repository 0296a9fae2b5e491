import { mailProviderAddresses, type MailProviderId } from '#contract/mail-assistant'
import type { TFunction } from 'i18next'
import type { English } from '../../base/i18n/translated'

/** The usual settings of a mail provider. Its texts stand in the dictionary, below `mail:presets`. */
export interface MailboxPreset {
  smtpPort: string
  smtpSecure: string
  /** One code serves for receiving and for sending. */
  hasAuthCode: boolean
  /** Pages on which the user gets a code or password for other programs. */
  links: { text: 'website' | 'instructions'; address: string }[]
}

const STARTTLS = { smtpPort: '587', smtpSecure: 'false' }
const TLS = { smtpPort: '465', smtpSecure: 'true' }

function linksOf(id: MailProviderId): MailboxPreset['links'] {
  const { webMail, help } = mailProviderAddresses(id)
  return [
    { text: 'website' as const, address: webMail },
    { text: 'instructions' as const, address: help },
  ].filter(({ address }) => address)
}

const PRESETS: Record<MailProviderId, MailboxPreset> = {
  gmail: { ...STARTTLS, hasAuthCode: false, links: linksOf('gmail') },
  outlook: { ...STARTTLS, hasAuthCode: false, links: linksOf('outlook') },
  qq: { ...STARTTLS, hasAuthCode: true, links: linksOf('qq') },
  '163': { ...TLS, hasAuthCode: true, links: linksOf('163') },
  '126': { ...TLS, hasAuthCode: true, links: linksOf('126') },
  custom: { ...STARTTLS, hasAuthCode: false, links: [] },
}

export const findMailboxPreset = (id: MailProviderId): MailboxPreset => PRESETS[id]

type PresetText = Exclude<keyof English['mail']['presets']['gmail'], 'steps'>
export interface PresetTexts {
  (text: PresetText): string
  /** How the user gets a code or password for other programs. */
  steps(): string[]
}

/** The texts about a provider. 163 and 126 belong to one company and share theirs, apart from `help_163`. */
export function presetTexts(id: MailProviderId, t: TFunction<'mail'>): PresetTexts {
  const texts = `presets.${id === '163' || id === '126' ? 'netease' : id}` as const
  const textOf = (text: PresetText) => t(`${texts}.${text}`, { id, context: id })
  return Object.assign(textOf, {
    steps: () => t(`${texts}.steps`, { id, returnObjects: true }) as string[],
  })
}
