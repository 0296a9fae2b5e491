import { win32 } from 'node:path'

/** Whether a program has to be started through Windows' command interpreter, which looks up names without a path. */
export function needsWinShell(program: string, platform = process.platform): boolean {
  return platform === 'win32' && !win32.isAbsolute(program)
}

/**
 * One argument for a command line that Windows' command interpreter reads: the program receives exactly
 * this value. Launchers that are batch files (`batch`) have the interpreter read it a second time.
 */
export function quoteForCmd(value: string, { batch = false } = {}, platform = process.platform): string {
  if (platform !== 'win32') return value
  if (/[\r\n]/.test(value)) throw new Error('A command line can’t carry a value with a line break.')
  if (/^[^\s"&|<>^()%!]+$/.test(value) || /^"[^"&|<>^()%!]*"$/.test(value)) return value
  if (value === '') return '""'
  // The interpreter acts on " and % even inside quotes, so each of them stands between quoted pieces.
  const caret = batch ? '^^^' : '^'
  return value
    .split(/(["%])/)
    .filter(Boolean)
    .map(piece => {
      if (piece === '%') return `${caret}%`
      if (piece === '"') return `\\${caret}"`
      // A program reads a backslash before a quote as the quote's escape.
      return `"${piece.replace(/\\+$/, '$&$&')}"`
    })
    .join('')
}

/** Adds to NODE_OPTIONS that a Node program loads a module before its own code. */
export function appendNodeRequireToNodeOptions(
  nodeOptions: string | undefined,
  modulePath: string,
  platform = process.platform,
): string {
  const path = platform === 'win32' ? modulePath.replaceAll('\\', '/') : modulePath
  return `${nodeOptions ?? ''} --require "${path}"`.trim()
}
