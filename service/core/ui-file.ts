import { resolve, sep } from 'node:path'

/**
 * The file in the UI's folder that the path of an address names, or null when it would leave
 * the folder. Raises an error for a path that can't be decoded.
 */
export function resolveUiFile(folder: string, pathname: string): string | null {
  const path =
    pathname === '' || pathname === '/' ? 'index.html' : decodeURIComponent(pathname).replace(/^\/+/, '')
  if (path === '' || path.split(/[/\\]/).includes('..')) return null
  const root = resolve(folder)
  const file = resolve(root, path)
  // On Windows a path with a drive letter is absolute and ends up elsewhere.
  return file === root || file.startsWith(root.endsWith(sep) ? root : root + sep) ? file : null
}
