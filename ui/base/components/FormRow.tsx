import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'

/** Several fields, or a text, beside their common name in the margin. */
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
  /** Makes the name a button that shows and hides fields which few people need. */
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
