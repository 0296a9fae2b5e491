import type { ResolveHook } from 'node:module'

const OURS: Record<string, string> = {
  electron: './running.js',
  // The real check asks hosts on the internet; here the cloud's stand-in says whether there is a network.
  'is-online': './internet-check.js',
}

export const resolve: ResolveHook = (specifier, context, nextResolve) => {
  const own = OURS[specifier]
  if (!own) return nextResolve(specifier, context)
  return { url: new URL(own, import.meta.url).href, shortCircuit: true }
}
