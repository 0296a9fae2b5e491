import { useTranslation } from 'react-i18next'
import { ExternalLink } from '../../base/components/ExternalLink'
import { FormRow } from '../../base/components/FormRow'

/**
 * What the user has to do on the channel's own platform. `description` is for a dialog whose head doesn't show it.
 */
export function ChannelGuide({
  channelType,
  description,
}: {
  channelType: string
  description?: string | false | undefined
}) {
  const { t } = useTranslation('channels')
  const steps = t(`meta.${channelType}.instructions`, { returnObjects: true }) as string[]
  return (
    <FormRow title={t('dialog.howToConnect')}>
      {description && <p>{description}</p>}
      <ol className="channel-steps">
        {steps.map(step => (
          <li key={step}>{step}</li>
        ))}
      </ol>
      <p>
        <ExternalLink href={t(`meta.${channelType}.docsUrl`)}>{t('dialog.viewDocs')}</ExternalLink>
      </p>
    </FormRow>
  )
}
