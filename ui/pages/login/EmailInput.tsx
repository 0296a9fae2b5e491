import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { Input } from '../../base/components/Input'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'

/** Plain text on purpose: a field of the type "email" changes what was typed before anybody can check it. */
export function EmailInput({
  tidy = halfWidth,
  onChange,
  ...input
}: Omit<ComponentProps<typeof Input>, 'onChange'> & {
  value: string
  /** What the field keeps of what was typed; without it, every character in its plain form. */
  tidy?: (typed: string) => string
  onChange: (email: string) => void
}) {
  const { t } = useTranslation('login')
  return (
    <Input
      large
      inputMode="email"
      autoComplete="username"
      aria-label={t('login.emailLabel')}
      placeholder={t('login.emailPlaceholder')}
      {...input}
      {...tidyWords(tidy, onChange)}
    />
  )
}
