import type { nativeFunctions } from '../native-child'

type NativeFunctions = typeof nativeFunctions
type AskNative = <Name extends keyof NativeFunctions>(
  name: Name,
  ...args: Parameters<NativeFunctions[Name]>
) => ReturnType<NativeFunctions[Name]>

/** Calls a function of `native-child.ts`. The page stands still until the answer is there, as it would in Electron. */
export function nativeCaller(secret: string): AskNative {
  return (name, ...args) => {
    const question = new XMLHttpRequest()
    question.open('POST', `/__shell/native?secret=${secret}`, false)
    question.send(JSON.stringify({ name, args }))
    const answer = JSON.parse(question.responseText) as { result: never } | { error: string }
    if ('error' in answer) throw new Error(answer.error)
    return answer.result
  }
}

/** The modules that the bridge script loads besides `electron`, with only the functions that it uses. */
export function nativeModules(ask: AskNative, kitLibrary: string | undefined): Record<string, unknown> {
  return {
    'node:path': { join: (...parts: string[]) => parts.join('/') },
    'node:fs': { existsSync: (path: string) => ask('existsSync', path) },
    'node:crypto': {
      createHash: (algorithm: string) => ({
        update: (text: string) => ({ digest: (encoding: 'hex') => ask('hash', algorithm, text, encoding) }),
      }),
    },
    ...(kitLibrary && { [kitLibrary]: { call: (...call: unknown[]) => ask('callKit', ...call) } }),
  }
}

/**
 * Adds the meeting kit, which is a camera too, to the devices that pages see: Chromium doesn't know its stand-in. Electron
 * copies this function into its pages as text, so it uses nothing from outside.
 */
export function showKitCamera(listKits: () => MediaDeviceInfo[]): void {
  const devices = navigator.mediaDevices
  const enumerate = devices.enumerateDevices.bind(devices)
  devices.enumerateDevices = async () => [...(await enumerate()), ...listKits()]
}
