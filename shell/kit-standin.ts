import { createRequire } from 'node:module'

/** The functions that the shell calls in the stand-in of the meeting kit's library. */
interface KitStandin {
  call(...call: unknown[]): unknown
  cameras(): object[]
  changeKit(changes: object): { attached: boolean }
}

/** Loads the stand-in from the path where the application, too, looks for the kit's library. */
export function kitStandin(): KitStandin | undefined {
  const path = process.env['TERNWICK_USBXU_LIBRARY']
  return path ? (createRequire(import.meta.url)(path) as KitStandin) : undefined
}
