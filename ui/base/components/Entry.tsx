import type { ReactNode } from 'react'
import { classes } from './classes'

/** Things a page lists with their state and their tools: tasks, accounts, agents. */
export const EntryList = ({ children }: { children: ReactNode }) => <ul className="entries">{children}</ul>

/** The lines below the name are paragraphs of the class `entry-line`. */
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
  /** A symbol of the class `icon-20`, a vendor's sign of the class `logo`, or an emoji. */
  sign: ReactNode
  title: string
  heading?: 'h2' | 'h3'
  /** Follows the name: a badge, a dot. */
  mark?: ReactNode
  /** At the right end. Icon buttons show only under the pointer or with the focus. */
  tools?: ReactNode
  /** What belongs to the entry and has its own controls, under both. */
  below?: ReactNode
  /** The one on which the others fall back. */
  main?: boolean
  paused?: boolean
  /** A click anywhere on the entry. */
  onOpen?: () => void
  children?: ReactNode
}) {
  return (
    <li className={classes('entry', main && 'entry-main', paused && 'entry-paused')}>
      <span className="entry-sign">{sign}</span>
      <div>
        <div className="entry-title">
          <Heading>
            {onOpen ? (
              <button type="button" className="entry-open" onClick={onOpen}>
                {title}
              </button>
            ) : (
              title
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
