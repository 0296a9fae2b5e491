import { CircleAlert, Eye, EyeOff, Search, X } from 'lucide-react'
import { createContext, use, useId, useRef, useState, type ComponentProps, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from './Button'
import { classes } from './classes'
import type { Icon } from './icons'

interface FieldControl {
  id?: string
  'aria-describedby'?: string
  'aria-invalid'?: true | undefined
}
const FieldContext = createContext<FieldControl>({})

/** The attributes that tie a control to the label, hint and error of the `Field` around it. */
export const useField = (): FieldControl => use(FieldContext)

/**
 * Whether the form around is being saved. Its controls keep the focus but take no changes then: these wouldn't be saved,
 * and would be gone when the form closes.
 */
export const FormSaving = createContext(false)

/** A label, a hint and an error for one control, which ties itself to them with `useField`. */
export function Field({
  label,
  aside,
  hint,
  error,
  inMargin,
  children,
}: {
  label?: ReactNode
  /** Stands at the right end of the label's line, or of the hint's when the label is in the margin. */
  aside?: ReactNode
  hint?: ReactNode
  error?: ReactNode
  /** The label stands left of the control, as on the settings pages. */
  inMargin?: boolean
  children: ReactNode
}) {
  const id = useId()
  const errorId = `${id}-error`
  const hintId = `${id}-hint`
  const control: FieldControl = {
    id,
    'aria-describedby': `${errorId} ${hintId}`,
    'aria-invalid': error ? true : undefined,
  }
  const name = label && (
    <label className="field-label" htmlFor={id}>
      {label}
    </label>
  )
  const note = hint && (
    <p className="field-hint" id={hintId}>
      {hint}
    </p>
  )
  const field = (
    <div className="field">
      {!inMargin && beside(name, aside)}
      <FieldContext value={control}>{children}</FieldContext>
      {error && (
        <p className="field-error" id={errorId} role="alert">
          <CircleAlert className="icon" />
          {error}
        </p>
      )}
      {inMargin ? beside(note, aside) : note}
    </div>
  )
  if (!inMargin) return field
  return (
    <div className="form-row">
      {name}
      {field}
    </div>
  )
}

const beside = (text: ReactNode, aside: ReactNode) =>
  aside ? (
    <div className="label-line">
      {text}
      {aside}
    </div>
  ) : (
    text
  )

type InputProps = ComponentProps<'input'> & {
  large?: boolean
  /** For paths, keys and commands. */
  code?: boolean
  /** Stands before the text. */
  icon?: Icon
  /** What stands at the right end: a counter, a button, a picture. */
  after?: ReactNode
}

export function Input({ large, code, icon: Icon, after, className, ...input }: InputProps) {
  return (
    <span
      className={classes('input', large && 'input-large', code && 'input-code', className)}
      data-disabled={input.disabled || undefined}
    >
      {Icon && <Icon className="icon" />}
      <input {...useField()} readOnly={use(FormSaving)} spellCheck={false} {...input} />
      {after}
    </span>
  )
}

/** Several lines of text; `rows` says how many are in sight. */
export function TextArea({ code, className, ...area }: ComponentProps<'textarea'> & { code?: boolean }) {
  return (
    <span
      className={classes('input input-area', code && 'input-code', className)}
      data-disabled={area.disabled || undefined}
    >
      <textarea {...useField()} readOnly={use(FormSaving)} spellCheck={false} {...area} />
    </span>
  )
}

/** A field that filters a list, with a button that clears it. */
export function SearchInput({
  value,
  onChange,
  label,
  className,
}: {
  value: string
  onChange: (text: string) => void
  /** Accessible name and placeholder. */
  label: string
  className?: string
}) {
  const { t } = useTranslation()
  const field = useRef<HTMLInputElement>(null)
  const clear = () => {
    onChange('')
    field.current?.focus()
  }
  return (
    <Input
      ref={field}
      type="search"
      icon={Search}
      aria-label={label}
      placeholder={label}
      className={className}
      value={value}
      onChange={event => onChange(event.target.value)}
      after={value && <IconButton icon={X} label={t('actions.clear')} onClick={clear} />}
    />
  )
}

/** A password field with a button that shows the password. */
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
