/** The handler for "METHOD path", and the named parts of its path. */
export function findRoute<H>(tables: (Record<string, H> | undefined)[], name: string) {
  for (const table of tables)
    for (const [pattern, handler] of Object.entries(table ?? {})) {
      const path = matchPath(pattern, name)
      if (path) return { handler, path }
    }
  return undefined
}

function matchPath(pattern: string, name: string): Record<string, string> | undefined {
  const [expected, actual] = [pattern.split('/'), name.split('/')]
  if (expected.length !== actual.length) return undefined
  const path: Record<string, string> = {}
  for (const [index, part] of expected.entries()) {
    const value = actual[index] ?? ''
    if (part.startsWith(':')) path[part.slice(1)] = decodeURIComponent(value)
    else if (part !== value) return undefined
  }
  return path
}

export function parseJson(body: Buffer): Record<string, unknown> {
  try {
    return (JSON.parse(body.toString()) ?? {}) as Record<string, unknown>
  } catch {
    return {} // no body, or one that isn't JSON
  }
}
