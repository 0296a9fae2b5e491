import { classes } from './classes'

/** How much of something is done. For a button that waits for it, `Button` has `progress`. */
export const Progress = ({
  percent,
  label,
  className,
}: {
  percent: number
  label: string
  className?: string
}) => <progress className={classes('progress', className)} value={percent} max={100} aria-label={label} />
