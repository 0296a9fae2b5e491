import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'

/** Text, or several fields, beside the name that they share in the margin. */
export function FormRow({
  title,
  heading: Heading = 'h3',
  open = true,
  onToggle,
  children,
}: {
  title: string
  heading?: 'h3' | 'h4'
  open?: boolean
  /** With it, the name opens and closes what few people need. */
  onToggle?: () => void
  children: ReactNode
}) {
  return (
    <section className="form-row">
      <Heading className="field-label">
        {onToggle ? (
          <button type="button" className="disclose" aria-expanded={open} onClick={onToggle}>
            {title}
            <ChevronDown className="icon" />
          </button>
        ) : (
          title
        )}
      </Heading>
      {open && <div className="form-fields">{children}</div>}
    </section>
  )
}
