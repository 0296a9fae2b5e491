import { createRequire } from 'node:module'

/** What the shell wants of the module that takes the place of the meeting kit's library. */
interface KitStandin {
  call(...call: unknown[]): unknown
  cameras(): object[]
  changeKit(changes: object): { attached: boolean }
}

/** Loaded by the name that the application finds it by. */
export function kitStandin(): KitStandin | undefined {
  const path = process.env['TERNWICK_USBXU_LIBRARY']
  return path ? (createRequire(import.meta.url)(path) as KitStandin) : undefined
}
