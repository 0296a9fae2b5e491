import { FACTORY_KIT } from '../factory-kit'
import { readJsonFile, sharedFile, writeJsonFile } from '../json-file'

/** A meeting kit on the desk: whether it is plugged in, what it says of itself, what is written into it. */
export interface Kit {
  attached: boolean
  serialNumber: string
  productId: string
  triadId: string
  secret: string
  token: string
  /** How long each call keeps its caller waiting. */
  delayMs: number
}

const FACTORY_STATE: Kit = {
  attached: false,
  ...FACTORY_KIT,
  token: '',
  delayMs: 0,
}

// Several processes hold the library, and all of them see the same kit.
const file = () => sharedFile('kit')

export const readKit = (): Kit => ({ ...FACTORY_STATE, ...readJsonFile<Partial<Kit>>(file(), {}) })

export function changeKit(changes: Partial<Kit>): Kit {
  const kit = { ...readKit(), ...changes }
  writeJsonFile(file(), kit)
  return kit
}
