import { classes } from './classes'

/** A progress bar. To show progress in a button, use the `progress` of `Button`. */
export const Progress = ({
  percent,
  label,
  className,
}: {
  percent: number
  label: string
  className?: string
}) => <progress className={classes('progress', className)} value={percent} max={100} aria-label={label} />
