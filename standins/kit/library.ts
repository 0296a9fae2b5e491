/**
 * Takes the place of the meeting kit's native library in a development run: `TERNWICK_USBXU_LIBRARY`
 * names this module, built. Every process that calls the kit loads it for itself.
 */
import koffi from 'koffi'
import type { KitCall } from '#contract/usb'
import { changeKit, readKit } from './record'

export { changeKit }

export const call: KitCall = (name, inputs) => {
  const kit = readKit()
  if (kit.delayMs > 0) block(kit.delayMs)
  const answer = (outputs: string[] = []) => ({
    value: kit.attached ? 0 : -1,
    outputs: kit.attached ? outputs : outputs.map(() => ''),
  })
  const [first, second, third] = inputs.map(String)
  switch (name) {
    case 'check_device_exist':
      return { value: kit.attached, outputs: [] }
    case 'get_sn':
      return answer([kit.serialNumber])
    case 'ReadTripleData':
      return answer([kit.productId, kit.triadId, kit.secret])
    case 'ReadToken':
      return answer([kit.token])
    case 'WriteToken':
      if (kit.attached) changeKit({ token: first })
      return answer()
    case 'WriteTripleData':
      if (kit.attached) changeKit({ productId: first, triadId: second, secret: third })
      return answer()
    case 'SetDataSaveAddress':
      return answer()
  }
}

/** The kit as the browser lists it among its devices: it is a camera, too. */
export const cameras = () =>
  readKit().attached
    ? [{ kind: 'videoinput', deviceId: 'kelvane-kit', groupId: 'kelvane-kit', label: 'Meeting camera kit' }]
    : []

/** Blocks as native code does: nothing in this process can end the wait, not even the end of its thread. */
function block(ms: number): void {
  if (process.platform === 'win32') koffi.load('kernel32.dll').func('void __stdcall Sleep(uint32_t)')(ms)
  else koffi.load(null).func('int poll(void *, unsigned long, int)')(null, 0, ms)
}
