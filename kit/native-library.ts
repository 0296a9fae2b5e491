import type { KoffiFunc, LibraryHandle } from 'koffi'
import { errorText } from '#contract/error-text'
import type { KitCall, KitFunction } from '#contract/usb'

type Koffi = Pick<typeof import('koffi'), 'load'>
type NativeFunction = KoffiFunc<(...args: unknown[]) => unknown>

/** "size" is the length of the output before it, as the library wants to be told. */
type Parameter = 'output' | 'text' | 'integer' | 'size'

export const KIT_FUNCTIONS: Record<KitFunction, Parameter[]> = {
  check_device_exist: [],
  get_sn: ['output'],
  ReadTripleData: ['output', 'output', 'output'],
  WriteTripleData: ['text', 'text', 'text'],
  SetDataSaveAddress: ['integer'],
  WriteToken: ['text'],
  ReadToken: ['output', 'size'],
}

const C_TYPES: Record<Parameter, string> = {
  output: 'uint8_t *',
  text: 'const char *',
  integer: 'int',
  size: 'int',
}

const bindingFailure = (name: string, reason: string) => `DLL 函数绑定失败 [${name}]: ${reason}`

/** Opens the library at this path. It is loaded by the first call and then stays loaded. */
export function openNativeLibrary(
  nativePath: string,
  loadKoffi: () => Koffi,
  describeFailure = bindingFailure,
): KitCall {
  const bound = new Map<KitFunction, NativeFunction>()
  let library: LibraryHandle | undefined

  function load(): LibraryHandle {
    try {
      const loaded = loadKoffi().load(nativePath)
      console.log('[usbxu] native library loaded', { nativePath })
      return loaded
    } catch (error) {
      console.error('[usbxu] native library load failed', { nativePath, error })
      throw error
    }
  }

  function bind(name: KitFunction): NativeFunction {
    const known = bound.get(name)
    if (known) return known
    library ??= load()
    // Read as one byte: above it a C bool leaves garbage in the register. As a bool, an int of 2 would read false.
    const result = name === 'check_device_exist' ? 'uint8_t' : 'int'
    const parameters = KIT_FUNCTIONS[name].map(parameter => C_TYPES[parameter])
    let failure: unknown
    for (const convention of CONVENTIONS) {
      try {
        const found = library.func(convention, name, result, parameters)
        bound.set(name, found)
        return found
      } catch (error) {
        failure = error
      }
    }
    throw new Error(describeFailure(name, errorText(failure)))
  }

  return (name, inputs, outputSizes) => {
    const call = bind(name)
    const outputs = outputSizes.map(size => Buffer.alloc(size))
    const [given, buffers, sizes] = [[...inputs], [...outputs], [...outputSizes]]
    const args = KIT_FUNCTIONS[name].map(parameter => {
      if (parameter === 'output') return buffers.shift()
      return parameter === 'size' ? sizes.shift() : given.shift()
    })
    const value = call(...args) as number | boolean
    return { value, outputs: outputs.map(decodeNativeString) }
  }
}

const CONVENTIONS = process.platform === 'darwin' ? ['__cdecl', '__stdcall'] : ['__stdcall', '__cdecl']

/** The text before the first zero byte; a buffer that is full has none. */
function decodeNativeString(buffer: Buffer): string {
  const end = buffer.indexOf(0)
  return buffer.toString('utf8', 0, end < 0 ? buffer.length : end).trim()
}
