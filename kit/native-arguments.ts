import type { KitFunction } from '#contract/usb'
import { SERIAL_NUMBER_BYTES, TRIAD_TEXT_BYTES } from './library'
import { KIT_FUNCTIONS } from './native-library'

/** The fewest bytes that each output may have. */
const OUTPUT_BYTES: Partial<Record<KitFunction, number>> = {
  get_sn: SERIAL_NUMBER_BYTES,
  ReadTripleData: TRIAD_TEXT_BYTES,
}

const isKitFunction = (name: string): name is KitFunction => Object.hasOwn(KIT_FUNCTIONS, name)

/** Turns a page's arguments into a call, or throws: native code would write past the end of a buffer that is too short. */
export function checkArguments(name: string, args: unknown[]) {
  if (!isKitFunction(name)) throw new Error(`'${name}' is no function of the USB XU library`)
  const parameters = KIT_FUNCTIONS[name]
  if (args.length !== parameters.length)
    throw new Error(`${name} takes ${parameters.length} arguments, not ${args.length}`)

  const inputs: (string | number)[] = []
  const outputSizes: number[] = []
  const refuse = (index: number, expected: string) => {
    throw new Error(`Argument ${index + 1} of ${name} must be ${expected}`)
  }
  for (const [index, parameter] of parameters.entries()) {
    const given = args[index]
    if (parameter === 'output') {
      const least = OUTPUT_BYTES[name] ?? 1
      if (ArrayBuffer.isView(given) && given.byteLength >= least) outputSizes.push(given.byteLength)
      else refuse(index, `a buffer of at least ${least} bytes`)
    } else if (parameter === 'text') {
      if (typeof given === 'string') inputs.push(given)
      else refuse(index, 'a text')
    } else if (typeof given !== 'number' || given !== (given | 0)) {
      refuse(index, 'a 32-bit integer')
    } else if (parameter === 'integer') {
      inputs.push(given)
    } else {
      const buffer = outputSizes.pop() ?? 0
      if (given < 1 || given > buffer) refuse(index, "the buffer's size at most")
      outputSizes.push(given)
    }
  }
  return { name, inputs, outputSizes }
}
