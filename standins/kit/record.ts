import { readFileSync, renameSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { KitFunction } from '#contract/usb'
import { FACTORY_KIT } from '../factory-kit'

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
  /** What a function answers in place of 0. */
  codes: Partial<Record<KitFunction, number>>
}

const FACTORY_STATE: Kit = {
  attached: false,
  ...FACTORY_KIT,
  token: '',
  delayMs: 0,
  codes: {},
}

// Several processes hold the library, and all of them see the same kit: one for each person on this computer.
const file = () => join(tmpdir(), `kelvane-kit-${process.getuid?.() ?? 0}.json`)

export function readKit(): Kit {
  try {
    return { ...FACTORY_STATE, ...(JSON.parse(readFileSync(file(), 'utf8')) as Partial<Kit>) }
  } catch {
    return FACTORY_STATE // nobody has touched it yet
  }
}

export function changeKit(changes: Partial<Kit>): Kit {
  const kit = { ...readKit(), ...changes }
  const unfinished = `${file()}.${process.pid}`
  writeFileSync(unfinished, JSON.stringify(kit), { mode: 0o600 }) // it holds the kit's secret
  renameSync(unfinished, file())
  return kit
}
