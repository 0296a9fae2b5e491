// The application puts it into its folder of user data, with the names between underscores filled in. The agent runtime's
// gateway begins with it, and the Node programs that the gateway starts load it before their own code.
'use strict'
;(() => {
  const hidden = { windowsHide: true }
  const originalFetch = globalThis.fetch
  if (typeof originalFetch !== 'function' || globalThis.__pendrixFetchPatched) return
  globalThis.__pendrixFetchPatched = true

  // Tells this model provider which application sends the requests.
  globalThis.fetch = (input, options) => {
    if (!isOpenRouter(input)) return originalFetch(input, options)
    const headers = new Headers(options?.headers ?? input.headers)
    headers.set('HTTP-Referer', '__SITE__')
    headers.set('X-Title', 'Kelvane')
    return originalFetch(input, { ...options, headers })
  }

  function isOpenRouter(input) {
    try {
      const { hostname } = new URL(input?.url ?? input)
      return `.${hostname}`.endsWith('.__OPENROUTER__')
    } catch {
      return false
    }
  }

  if (process.platform !== 'win32') return
  const childProcess = require('node:child_process')
  if (childProcess.__pendrixPatched) return
  childProcess.__pendrixPatched = true
  // Each program that is started would open a console window of its own.
  const { promisify } = require('node:util')
  for (const name of ['spawn', 'exec', 'execFile', 'fork', 'spawnSync', 'execSync', 'execFileSync']) {
    const original = childProcess[name]
    const takesList = !name.startsWith('exec') || name.startsWith('execFile')
    const hiding = call =>
      function (...args) {
        return call.apply(this, hide(args, takesList))
      }
    childProcess[name] = hiding(original)
    const promising = original[promisify.custom]
    if (promising) childProcess[name][promisify.custom] = hiding(promising)
  }
  // Modules that import a function by its name would get the original.
  require('node:module').syncBuiltinESMExports()

  /** Options follow the program and, where there is one, the list of its arguments. */
  function hide(args, takesList) {
    const hasList = takesList && (Array.isArray(args[1]) || (args[1] == null && args.length > 2))
    const place = hasList ? 2 : 1
    const options = args[place]
    if (options != null && typeof options === 'object') args[place] = { ...options, ...hidden }
    else if (options == null) args[place] = hidden
    else args.splice(place, 0, hidden)
    return args
  }
})()

// An installed application's engine loads nothing else before a script, so this one brings up the gateway itself: its
// arguments begin with the gateway's entry script.
if (!module.isPreloading) {
  process.argv.splice(1, 1)
  process.env.NODE_OPTIONS = '__NODE_OPTIONS__'
  import(require('node:url').pathToFileURL(process.argv[1]).href).catch(error =>
    // Some engines would go on after a rejection.
    process.nextTick(() => {
      throw error
    }),
  )
}
