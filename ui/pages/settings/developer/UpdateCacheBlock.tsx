/*
 * Offers a button that clears the update store's cache and confirms it in a toast.
 */
import { useTranslation } from 'react-i18next'
import { toast } from '../../../base/chrome/toast'
import { Button } from '../../../base/components/Button'
import { clearUpdateCache } from '../../../base/stores/update-store'
import { DeveloperBlock } from './DeveloperBlock'

export function UpdateCacheBlock() {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  const { t: tCommon } = useTranslation()
  // The clearing is a plain call without a result to wait for, so the toast follows directly; if
  // the call threw, no toast would appear.
  const clear = () => {
    clearUpdateCache()
    toast.success(t('clearUpdateCacheSuccess'))
  }
  return (
    <DeveloperBlock
      title={t('clearUpdateCache')}
      text={t('clearUpdateCacheDesc')}
      control={
        <Button variant="secondary" small onClick={clear}>
          {tCommon('actions.clear')}
        </Button>
      }
    />
  )
}
