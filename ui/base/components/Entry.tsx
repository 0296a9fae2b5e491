import type { ReactNode } from 'react'
import { classes } from './classes'

/** A page's list of things that have a state and tools: tasks, accounts, agents. */
export const EntryList = ({ children }: { children: ReactNode }) => <ul className="entries">{children}</ul>

/** One row of an `EntryList`. `children` are the lines below the name: paragraphs of the class `entry-line`. */
export function Entry({
  sign,
  title,
  heading: Heading = 'h2',
  mark,
  tools,
  below,
  main,
  paused,
  onOpen,
  children,
}: {
  /** An icon of the class `icon-20`, a vendor's `Logo`, or an emoji. */
  sign: ReactNode
  title: string
  heading?: 'h2' | 'h3'
  /** Shown after the name: a badge, a dot. */
  mark?: ReactNode
  /** Controls at the right end. Icon buttons show only while the pointer or the focus is on the entry. */
  tools?: ReactNode
  /** Shown under the texts and tools, with controls of its own. */
  below?: ReactNode
  /** Highlights the entry: the default one, or one that is being edited. */
  main?: boolean
  paused?: boolean
  /** A click anywhere on the entry. */
  onOpen?: () => void
  children?: ReactNode
}) {
  const name = (
    <span className="line-clamp-2" title={title}>
      {title}
    </span>
  )
  return (
    <li className={classes('entry', main && 'entry-main', paused && 'entry-paused')}>
      <span className="entry-sign">{sign}</span>
      <div>
        <div className="entry-title">
          <Heading>
            {onOpen ? (
              <button type="button" className="entry-open" onClick={onOpen}>
                {name}
              </button>
            ) : (
              name
            )}
          </Heading>
          {mark}
        </div>
        {children}
      </div>
      {tools && <div className="entry-tools">{tools}</div>}
      {below && <div className="entry-below">{below}</div>}
    </li>
  )
}
