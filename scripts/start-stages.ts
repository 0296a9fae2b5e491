/** What `npm start` is doing. */
export type Stage =
  /** It installs and builds, which can be broken off. */
  | 'preparing'
  /** The application runs in Electron or tries to: on some computers it doesn't work. */
  | 'running in Electron'
  | 'running in our own shell'
  /** Somebody has stopped it, and it waits for the application, whose last words the cloud's stand-in has to hear. */
  | 'quitting'

export function whenStopped(stage: Stage): 'exit' | 'let the application quit' | 'wait' {
  if (stage === 'preparing') return 'exit'
  return stage === 'quitting' ? 'wait' : 'let the application quit'
}

export function whenEnded(
  stage: Stage,
  exitCode: number,
  hasShownWindow: boolean,
): 'exit' | 'say why' | 'start our own shell' {
  if (stage === 'quitting') return 'exit'
  const hasNeverWorked = stage === 'running in Electron' && exitCode !== 0 && !hasShownWindow
  return hasNeverWorked ? 'start our own shell' : 'say why'
}
