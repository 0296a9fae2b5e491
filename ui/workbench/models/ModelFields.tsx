import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Choices } from '../../base/components/Choices'
import { ExternalLink } from '../../base/components/ExternalLink'
import { Field, Input } from '../../base/components/Input'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { isArkCodePlan, type ModelDraft } from './account-draft'
import type { ProviderType } from './provider-catalogue'

interface Fields {
  type: ProviderType
  draft: ModelDraft
  /** The fields' names stand in the margin. */
  inMargin?: boolean
  /** Stands beside the first field's name, at the right end of the line. */
  aside?: ReactNode
  onChange: (changes: Partial<ModelDraft>) => void
}

/** The fields for an account's model and its provider's address, as far as the type of provider has them. */
export function ModelFields({ showsModelId, ...fields }: Fields & { showsModelId: boolean }) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders' })
  const { type, draft, inMargin, aside, onChange } = fields
  const path = draft.apiProtocol === 'anthropic-messages' ? 'anthropic' : 'v1'
  return (
    <>
      {type.showBaseUrl && (
        <Field inMargin={inMargin} label={t('dialog.baseUrl')} aside={aside}>
          <Input
            value={draft.baseUrl}
            placeholder={`https://api.example.com/${path}`}
            {...tidyWords(halfWidth, baseUrl => onChange({ baseUrl }))}
          />
        </Field>
      )}
      {showsModelId && (
        <Field inMargin={inMargin} label={t('dialog.modelId')} aside={!type.showBaseUrl && aside}>
          <Input
            value={draft.model}
            placeholder={type.modelIdPlaceholder ?? 'provider/model-id'}
            {...tidyWords(halfWidth, model => onChange({ model }))}
          />
        </Field>
      )}
      {type.codePlanPresetBaseUrl && <ArkPlan {...fields} />}
      {type.id === 'custom' && (
        <Field inMargin={inMargin} label={t('dialog.protocol')}>
          <Choices
            label={t('dialog.protocol')}
            value={draft.apiProtocol}
            options={[
              { value: 'openai-completions', label: t('protocols.openaiCompletions') },
              { value: 'openai-responses', label: t('protocols.openaiResponses') },
              { value: 'anthropic-messages', label: t('protocols.anthropic') },
            ]}
            onChange={apiProtocol => onChange({ apiProtocol })}
            className="grid-cols-2"
          />
        </Field>
      )}
    </>
  )
}

function ArkPlan({ type, draft, inMargin, onChange }: Fields) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders' })
  const { codePlanPresetBaseUrl = '', codePlanPresetModelId = '', codePlanDocsUrl } = type
  const isPlan = isArkCodePlan(type, draft)
  const choose = (mode: 'key' | 'plan') => {
    if (mode === 'plan') return onChange({ baseUrl: codePlanPresetBaseUrl, model: codePlanPresetModelId })
    const model = draft.model.trim() === codePlanPresetModelId && { model: type.defaultModelId ?? '' }
    onChange({ baseUrl: type.defaultBaseUrl ?? '', ...model })
  }
  return (
    <Field
      inMargin={inMargin}
      label={t('dialog.codePlanPreset')}
      hint={isPlan && t('dialog.codePlanPresetDesc')}
      aside={codePlanDocsUrl && <ExternalLink href={codePlanDocsUrl}>{t('dialog.codePlanDoc')}</ExternalLink>}
    >
      <Choices
        label={t('dialog.codePlanPreset')}
        value={isPlan ? 'plan' : 'key'}
        options={[
          { value: 'key', label: t('authModes.apiKey') },
          { value: 'plan', label: t('dialog.codePlanMode') },
        ]}
        onChange={choose}
      />
    </Field>
  )
}

export function UserAgentField({ draft, inMargin, onChange }: Omit<Fields, 'type'>) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders.dialog' })
  return (
    <Field inMargin={inMargin} label={t('userAgent')}>
      <Input
        value={draft.userAgent}
        placeholder={t('userAgentPlaceholder')}
        {...tidyWords(halfWidth, userAgent => onChange({ userAgent }))}
      />
    </Field>
  )
}
