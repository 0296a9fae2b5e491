import { ExternalLink } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { openGuideLink } from './mailbox-actions'
import type { MailboxPreset, PresetTexts } from './mailbox-presets'

/** How the user gets a code or password for other programs from their mail provider. */
export function CodeGuide({
  links,
  textOf,
  onClose,
}: Pick<MailboxPreset, 'links'> & { textOf: PresetTexts; onClose: () => void }) {
  const { t } = useTranslation('mail')
  return (
    <section className="card guide">
      <div className="guide-head">
        <h3 className="section-title">{textOf('title')}</h3>
        <Button small variant="secondary" onClick={onClose}>
          {t('guide.hide')}
        </Button>
      </div>
      <p className="muted">{t('guide.intro')}</p>
      <div className="prose">
        <ol>
          {textOf.steps().map(step => (
            <li key={step}>{step}</li>
          ))}
        </ol>
      </div>
      {links.length > 0 && (
        <div className="button-row">
          {links.map(({ text, address }) => (
            <Button
              key={text}
              small
              variant="soft"
              icon={ExternalLink}
              onClick={() => void openGuideLink(address)}
            >
              {textOf(text)}
            </Button>
          ))}
        </div>
      )}
    </section>
  )
}
