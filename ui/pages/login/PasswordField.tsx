import { Check, Circle } from 'lucide-react'
import { useState, type ReactNode, type Ref } from 'react'
import { useTranslation } from 'react-i18next'
import { Field, PasswordInput } from '../../base/components/Input'
import { tidyWords } from '../../base/components/tidy-words'
import { PASSWORD_MAX, passwordProblems, plainPassword, type PasswordProblem } from './password-rule'

/** A password field. What is wrong with the password is shown below once the user leaves the field. */
export function PasswordField({
  value,
  onChange,
  label,
  placeholder,
  isNew = false,
  problemOf,
  beside,
  ref,
}: {
  value: string
  onChange: (password: string) => void
  label: string
  placeholder: string
  /** Shows what a new password needs while it is typed. */
  isNew?: boolean
  /** Checks the password in place of the usual rules. */
  problemOf?: (password: string) => string | undefined
  /** A link at the right end of the line below the field. */
  beside?: ReactNode
  ref?: Ref<HTMLInputElement>
}) {
  const { t } = useTranslation('login')
  const [problem, setProblem] = useState<string>()
  const [focused, setFocused] = useState(false)
  const broken = passwordProblems(value)

  const judge = () => {
    setFocused(false)
    if (value === '') return
    setProblem(problemOf ? problemOf(value) : broken[0] && t(`register.toast.${broken[0]}`))
  }
  return (
    <div className="password-field">
      <Field error={problem}>
        <PasswordInput
          ref={ref}
          large
          value={value}
          maxLength={PASSWORD_MAX}
          autoComplete={isNew ? 'new-password' : 'current-password'}
          aria-label={label}
          placeholder={placeholder}
          {...tidyWords(plainPassword, typed => {
            setProblem(undefined)
            onChange(typed)
          })}
          onFocus={() => setFocused(true)}
          onBlur={judge}
        />
      </Field>
      {beside}
      {isNew && focused && broken.length > 0 && <Checklist broken={broken} />}
    </div>
  )
}

const REQUIREMENTS: { text: string; rules: PasswordProblem[] }[] = [
  { text: 'passwordLength', rules: ['passwordTooShort', 'passwordTooLong'] },
  { text: 'toast.passwordRequiresLetter', rules: ['passwordRequiresLetter'] },
  { text: 'toast.passwordRequiresNumber', rules: ['passwordRequiresNumber'] },
  { text: 'toast.passwordRequiresSpecial', rules: ['passwordRequiresSpecial'] },
]

/** The requirements stand beside the card, so that they neither move nor hide anything. */
function Checklist({ broken }: { broken: PasswordProblem[] }) {
  const { t } = useTranslation('login', { keyPrefix: 'register' })
  return (
    <div className="password-checklist">
      <strong>{t('passwordRequirements')}</strong>
      <ul>
        {REQUIREMENTS.map(({ text, rules }) => {
          const met = !rules.some(rule => broken.includes(rule))
          return (
            <li key={text} data-met={met || undefined}>
              {met ? <Check className="icon" /> : <Circle className="icon" />}
              {t(text)}
            </li>
          )
        })}
      </ul>
    </div>
  )
}
