/*
 * Edits the application's proxy settings as a draft on top of the settings store. Only the fields
 * that the user has touched are kept in the draft; the rest shows through from the store. Saving
 * sends the switch and all texts together, and after that the draft is dropped, so the form shows
 * the stored values again. If saving fails, the draft stays and the user can try again.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../../base/chrome/toast'
import { Button } from '../../../base/components/Button'
import { Field, Input, TextArea } from '../../../base/components/Input'
import { halfWidth, tidyWords } from '../../../base/components/tidy-words'
import { Switch } from '../../../base/components/Toggles'
import { useBusy } from '../../../base/components/use-busy'
import { describeApiError } from '../../../base/host/api-error'
import { trackUiMetric } from '../../../base/host/ui-metrics'
import { withLabel } from '../../../base/i18n/with-label'
import { useSettingsStore } from '../../../base/stores/settings-store'
import { DeveloperBlock } from './DeveloperBlock'

/**
 * The examples are placeholders and are not saved. Once the general proxy server is filled in, its
 * address replaces them in the empty address fields.
 */
const HTTP_EXAMPLE = 'http://127.0.0.1:7890'
const SOCKS_EXAMPLE = 'socks5://127.0.0.1:7891'
const BYPASS_EXAMPLE = '<local>;localhost;127.0.0.1;::1'

/**
 * The names serve both as keys of the settings and as keys of the dictionary, where each one also
 * has a hint: `proxyServer` goes with `proxyServerHelp`.
 */
const ADDRESSES = ['proxyServer', 'proxyHttpServer', 'proxyHttpsServer', 'proxyAllServer'] as const
/**
 * The form's type, the comparison and the saving all go through this list, so a text that is
 * missing here would be neither noticed as changed nor saved.
 */
const TEXTS = [...ADDRESSES, 'proxyBypassRules'] as const
type ProxyForm = Record<(typeof TEXTS)[number], string> & { proxyEnabled: boolean }

/** The proxy of the whole application. It takes effect when it is saved. */
export function ProxyBlock() {
  const { t } = useTranslation('settings', { keyPrefix: 'gateway' })
  const { t: tCommon } = useTranslation()
  const stored: ProxyForm = useSettingsStore()
  /** What differs from the stored settings, as it was typed. */
  const [changed, setChanged] = useState<Partial<ProxyForm>>({})
  // The draft comes last and so wins over the stored value. An emptied field stays empty, because
  // its empty text is in the draft too.
  const form: ProxyForm = { ...stored, ...changed }
  // Makes a new object at each edit. `save` relies on that: it compares the draft by identity to
  // see whether something was typed while it was waiting.
  const change = (changes: Partial<ProxyForm>) => setChanged({ ...changed, ...changes })

  // Texts are compared as they would be saved, without outer spaces. A space typed after a stored
  // address therefore does not enable the save button, and typing a change and undoing it disables
  // the button again.
  const isChanged =
    form.proxyEnabled !== stored.proxyEnabled || TEXTS.some(key => form[key].trim() !== stored[key])
  const [saving, run] = useBusy()
  const save = async () => {
    const { proxyEnabled } = form
    // Trimmed only here, not while typing, so that the field does not change under the user's
    // cursor.
    const texts = Object.fromEntries(TEXTS.map(key => [key, form[key].trim()]))
    try {
      // The draft may be dropped only after this has succeeded, since until then it is the only
      // place that holds the user's changes.
      await useSettingsStore.getState().saveSettings({ proxyEnabled, ...texts })
      // Whatever has been typed in the meantime stays.
      setChanged(now => (now === changed ? {} : now))
      toast.success(t('proxySaved'))
      trackUiMetric('settings.proxy_saved', { enabled: proxyEnabled })
    } catch (error) {
      toast.error(withLabel(t('proxySaveFailed'), describeApiError(error)))
    }
  }

  return (
    <DeveloperBlock
      title={t('proxyTitle')}
      text={t('proxyDesc')}
      control={
        <Switch
          aria-label={t('proxyTitle')}
          checked={form.proxyEnabled}
          onChange={proxyEnabled => change({ proxyEnabled })}
        />
      }
    >
      {form.proxyEnabled && (
        <div className="field-grid">
          {ADDRESSES.map(key => (
            <Field key={key} label={t(key)} hint={t(`${key}Help`)}>
              <Input
                value={form[key]}
                placeholder={form.proxyServer || (key === 'proxyAllServer' ? SOCKS_EXAMPLE : HTTP_EXAMPLE)}
                {...tidyWords(halfWidth, typed => change({ [key]: typed }))}
              />
            </Field>
          ))}
          <div className="col-span-2">
            <Field label={t('proxyBypass')} hint={t('proxyBypassHelp')}>
              <TextArea
                rows={2}
                value={form.proxyBypassRules}
                placeholder={BYPASS_EXAMPLE}
                {...tidyWords(halfWidth, proxyBypassRules => change({ proxyBypassRules }))}
              />
            </Field>
          </div>
        </div>
      )}
      <div className="button-row">
        <Button
          small
          disabled={!isChanged}
          busy={saving}
          busyText={tCommon('status.saving')}
          onClick={() => void run(save)}
        >
          {tCommon('actions.save')}
        </Button>
        <p className="field-hint">{t('proxyRestartNote')}</p>
      </div>
    </DeveloperBlock>
  )
}
