import type { KitCall, SerialNumberRecord, TriadRecord } from '#contract/usb'
import { resolveUsbXuLibraryPath, type SearchPlace } from './library-search'
import { openNativeLibrary } from './native-library'

interface KitLibrary {
  path: string
  call: KitCall
}

interface Place extends Pick<SearchPlace, 'folder' | 'resourcesPath'> {
  /** The running script's `require`, which loads the foreign-function interface only at the library's first call. */
  require: NodeJS.Require
}

/** The kit's library, or in a development run the module that `TERNWICK_USBXU_LIBRARY` names in its place. */
export function findKitLibrary(
  { folder, resourcesPath, require }: Place,
  describeFailure?: (name: string, reason: string) => string,
): KitLibrary | undefined {
  const named = process.env['TERNWICK_USBXU_LIBRARY']
  const installed = resourcesPath !== undefined && folder.startsWith(resourcesPath)
  if (named && !installed) return { path: named, call: (require(named) as { call: KitCall }).call }

  const { platform, arch } = process
  const path = resolveUsbXuLibraryPath({ platform, arch, folder, resourcesPath })
  if (path === undefined) return undefined
  const loadKoffi = () => require('koffi') as typeof import('koffi')
  return { path, call: openNativeLibrary(path, loadKoffi, describeFailure) }
}

/** The native `get_sn` isn't told how long its buffer is, so it never gets a shorter one than this. */
export const SERIAL_NUMBER_BYTES = 64
export const TRIAD_TEXT_BYTES = 64

export const isAttached = (call: KitCall): boolean => Boolean(call('check_device_exist', [], []).value)

export function readSerialNumber(call: KitCall, bytes = SERIAL_NUMBER_BYTES): SerialNumberRecord {
  const { value, outputs } = call('get_sn', [], [Math.max(SERIAL_NUMBER_BYTES, bytes)])
  return { code: Number(value), sn: outputs[0] ?? '' }
}

export function readTriad(call: KitCall, bytes = 128): TriadRecord {
  const size = Math.max(TRIAD_TEXT_BYTES, bytes)
  const { value, outputs } = call('ReadTripleData', [], [size, size, size])
  const [productID = '', traidID = '', secret = ''] = outputs
  return { code: Number(value), productID, traidID, secret }
}

export const NO_TRIAD: TriadRecord = { code: -1, productID: '', traidID: '', secret: '' }
