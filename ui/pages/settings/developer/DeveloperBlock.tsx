import type { ReactNode } from 'react'

/** A tool of the developer section: its name in the margin, beside it what it does, then its controls. */
export function DeveloperBlock({
  title,
  text,
  control,
  children,
  output,
}: {
  title: string
  text: string
  /** One switch or button, at the right of the text. */
  control?: ReactNode
  children?: ReactNode
  /** The tool's output, in the card's full width since its lines are long. */
  output?: ReactNode
}) {
  return (
    <section className="setting">
      <h3>{title}</h3>
      <div className="developer-controls">
        <div className="setting-line">
          <p className="muted">{text}</p>
          {control}
        </div>
        {children}
      </div>
      {output && <div className="developer-output">{output}</div>}
    </section>
  )
}
