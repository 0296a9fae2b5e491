import { useTranslation } from 'react-i18next'
import { ExternalLink } from '../../shell/components/ExternalLink'
import { FormRow } from '../../shell/components/FormRow'

/** What has to be done on the channel's own platform. */
export function ChannelGuide({ channelType }: { channelType: string }) {
  const { t } = useTranslation('channels')
  const steps = t(`meta.${channelType}.instructions`, { returnObjects: true }) as string[]
  return (
    <FormRow title={t('dialog.howToConnect')}>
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
