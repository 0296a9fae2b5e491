import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { Column, PageHead } from '../../base/components/Page'
import { trackUiMetric } from '../../base/host/ui-metrics'
import { RuntimeSheet } from '../RuntimeSheet'
import './models.css'
import { ProviderAccountsSection } from './ProviderAccountsSection'
import { TokenUsage } from './TokenUsage'

/** The model providers that the agents use, and what they have used of them. */
export function Models() {
  const { t } = useTranslation('dashboard', { keyPrefix: 'models' })
  useEffect(() => trackUiMetric('models.page_viewed'), [])
  return (
    <RuntimeSheet>
      <PageHead wide title={t('title')} subtitle={t('subtitle')} />
      <div className="scroll">
        <Column wide>
          <ProviderAccountsSection />
          <TokenUsage />
        </Column>
      </div>
    </RuntimeSheet>
  )
}
