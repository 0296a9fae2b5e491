import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { Input } from '../../base/components/Input'

/** Plain text on purpose: a field of the type "email" changes what was typed before anybody can check it. */
export function EmailInput({
  onChange,
  ...input
}: Omit<ComponentProps<typeof Input>, 'onChange'> & {
  value: string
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
      onChange={event => onChange(event.target.value)}
    />
  )
}
