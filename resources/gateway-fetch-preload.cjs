// The application puts it into its folder of user data, with the names between underscores filled in. The agent runtime's
// gateway begins with it, and the Node programs that the gateway starts load it before their own code.
'use strict'
;(() => {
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

  const isWindows = process.platform === 'win32'
  const isElectron = Boolean(process.versions.electron)
  if (!isWindows && !isElectron) return
  const childProcess = require('node:child_process')
  if (childProcess.__pendrixPatched) return
  childProcess.__pendrixPatched = true
  const { promisify } = require('node:util')
  for (const name of ['spawn', 'exec', 'execFile', 'fork', 'spawnSync', 'execSync', 'execFileSync']) {
    const original = childProcess[name]
    const takesList = !name.startsWith('exec') || name.startsWith('execFile')
    const completing = call =>
      function (...args) {
        return call.apply(this, complete(args, takesList))
      }
    childProcess[name] = completing(original)
    const promising = original[promisify.custom]
    if (promising) childProcess[name][promisify.custom] = completing(promising)
  }
  // Modules that import a function by its name would get the original.
  require('node:module').syncBuiltinESMExports()

  /** Adds our options to a call. Options follow the program and, where there is one, the list of its arguments. */
  function complete(args, takesList) {
    const hasList = takesList && (Array.isArray(args[1]) || (args[1] == null && args.length > 2))
    const place = hasList ? 2 : 1
    const given = args[place]
    const hasOptions = given != null && typeof given === 'object'
    const options = { ...(hasOptions && given), ...ourOptions(args[0], hasOptions ? given : {}) }
    if (hasOptions || given == null) args[place] = options
    else args.splice(place, 0, options)
    return args
  }

  function ourOptions(command, { env }) {
    return {
      // Else each program opens a console window of its own.
      ...(isWindows && { windowsHide: true }),
      // Scripts are started with this process's own program, which would open the application in place of the script.
      ...(isElectron && `${command}`.includes(process.execPath) && { env: asScript(env || process.env) }),
    }
  }

  /** Inherits the variables, since some programs give an environment that itself inherits them. */
  const asScript = env => Object.assign(Object.create(env), { ELECTRON_RUN_AS_NODE: '1' })
})()

// An installed application's engine loads nothing else before a script, so this one brings up the gateway itself: its
// arguments begin with the gateway's entry script.
if (!module.isPreloading) {
  process.argv.splice(1, 1)
  process.env.NODE_OPTIONS = '__NODE_OPTIONS__'
  // On Windows the application can't send this signal, so it sends a message.
  process.parentPort?.on('message', () => process.emit('SIGTERM', 'SIGTERM') || process.exit())
  import(require('node:url').pathToFileURL(process.argv[1]).href).catch(error =>
    // Some engines would go on after a rejection.
    process.nextTick(() => {
      throw error
    }),
  )
}
