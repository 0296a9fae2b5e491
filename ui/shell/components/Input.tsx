import { CircleAlert, Eye, EyeOff } from 'lucide-react'
import { createContext, use, useId, useState, type ComponentProps, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from './Button'
import { classes } from './classes'

const FieldContext = createContext<{ id: string; noteId: string; invalid: boolean } | null>(null)

/** A control with its name above it and a hint or an error below. The input inside finds its ids by itself. */
export function Field({
  label,
  hint,
  error,
  children,
}: {
  label?: ReactNode
  hint?: ReactNode
  error?: ReactNode
  children: ReactNode
}) {
  const id = useId()
  const noteId = `${id}-note`
  return (
    <div className="field">
      {label && (
        <label className="field-label" htmlFor={id}>
          {label}
        </label>
      )}
      <FieldContext value={{ id, noteId, invalid: Boolean(error) }}>{children}</FieldContext>
      {error ? (
        <p className="field-error" id={noteId} role="alert">
          <CircleAlert className="icon" />
          {error}
        </p>
      ) : (
        hint && (
          <p className="field-hint" id={noteId}>
            {hint}
          </p>
        )
      )}
    </div>
  )
}

type InputProps = ComponentProps<'input'> & {
  large?: boolean
  /** What stands at the right end: a counter, a button, a picture. */
  after?: ReactNode
}

export function Input({ large, after, className, ...input }: InputProps) {
  const field = use(FieldContext)
  return (
    <span
      className={classes('input', large && 'input-large', className)}
      data-disabled={input.disabled || undefined}
    >
      <input
        id={field?.id}
        aria-describedby={field?.noteId}
        aria-invalid={field?.invalid || undefined}
        spellCheck={false}
        {...input}
      />
      {after}
    </span>
  )
}

/** A password that can be looked at. */
export function PasswordInput(input: Omit<InputProps, 'type' | 'after'>) {
  const { t } = useTranslation()
  const [shown, setShown] = useState(false)
  return (
    <Input
      {...input}
      type={shown ? 'text' : 'password'}
      after={
        <IconButton
          icon={shown ? EyeOff : Eye}
          label={t(shown ? 'actions.hide' : 'actions.show')}
          onClick={() => setShown(!shown)}
        />
      }
    />
  )
}
