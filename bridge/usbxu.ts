/*
 * Gives the page one object for the USB kit, with two ways to reach it: direct calls into the
 * native library, which block the page, and a probe that asks the service process. Both update the
 * same remembered presence and serial number. After a hotplug event or a timed-out probe, the
 * presence and serial reads answer from that memory. Without a library, the methods that need it
 * return failure values or empty results.
 */
import { ipcRenderer } from 'electron'
import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { errorText } from '#contract/error-text'
import {
  REENUMERATION_COOLDOWN_MS,
  type KitDevice,
  type PresenceProbeReply,
  type UsbHotplugEvent,
  type UsbProbeResult,
} from '#contract/usb'
import { findKitLibrary, isAttached, NO_TRIAD, readSerialNumber, readTriad } from '#kit/library'
import { checkArguments } from '#kit/native-arguments'
import { readPeExportNames } from '#kit/pe-exports'
import { invokeWhenReady } from './request-channel'

export const usbxu = createKitDevice()

function createKitDevice(): KitDevice {
  const library = findKitLibrary({ folder: __dirname, resourcesPath: process.resourcesPath, require })
  console.log('[usbxu] native library resolved', {
    platform: process.platform,
    arch: process.arch,
    resourcesPath: process.resourcesPath,
    nativePath: library?.path ?? '(not found)',
  })

  // `undefined` means not read yet. An empty list is a finished result and isn't worked out again.
  let exportNames: string[] | undefined
  /** By `performance.now()`, since the time of day can be set back. */
  let cooldownEnd = 0
  /** The kit did not answer the service process in time. A page that now reads the kit itself would freeze. */
  let hangs = false
  let attached = false
  let serialNumber = ''
  let lastCall = 0

  /** Logs the beginning and end of a call that can block the page. */
  function timed<Result>(operation: string, run: () => Result): Result {
    // The number pairs the two log lines of a call. A "begin" without its "end" shows which call
    // is blocking.
    const label = `[usbxu] ${operation}#${++lastCall}`
    const begun = performance.now()
    console.log(`${label} begin`)
    try {
      const result = run()
      console.log(`${label} end ${Math.round(performance.now() - begun)}ms`)
      return result
    } catch (error) {
      console.warn(`${label} throw ${Math.round(performance.now() - begun)}ms`, error)
      throw error
    }
  }

  /** Whether the kit must not be read now. The page then gets the last known answer. */
  function isLeftAlone(operation: string, known: object = {}): boolean {
    // Either reason is enough. The cooldown runs out by itself, but a hang lasts until a later
    // probe gets a reply other than a timeout.
    if (!hangs && performance.now() >= cooldownEnd) return false
    console.log(`[usbxu] ${operation} skipped (${hangs ? 'kit hangs' : 'reenumeration cooldown'})`, known)
    return true
  }

  function remember(exist: boolean, sn: string): void {
    attached = exist
    // Keeps the rule that a serial number is remembered only with an attached kit.
    serialNumber = exist ? sn : ''
  }

  return {
    listExports() {
      if (!library) return []
      // Export names are read from the file's bytes, and for a DLL only. Other libraries give an
      // empty list.
      exportNames ??= /\.dll$/i.test(library.path) ? readPeExportNames(readFileSync(library.path)) : []
      return exportNames
    },

    checkDeviceExist() {
      if (!library) return false
      if (isLeftAlone('checkDeviceExist', { cachedExist: attached })) return attached
      const exist = timed('checkDeviceExist', () => isAttached(library.call))
      // This check learns nothing about the serial number, so the known one is passed on.
      // `remember` clears it if the kit is gone.
      remember(exist, serialNumber)
      return exist
    },

    getDeviceSN(bufferSize) {
      if (!library) return { code: -1, sn: '' }
      if (isLeftAlone('getDeviceSN', { cachedSn: serialNumber }))
        return { code: serialNumber ? 0 : -1, sn: serialNumber }
      const read = timed('getDeviceSN', () => readSerialNumber(library.call, bufferSize))
      // A failed or empty read leaves the memory as it was, since it doesn't prove that the kit is
      // gone.
      if (read.code === 0 && read.sn) remember(true, read.sn)
      return read
    },

    readTripleData(bufferSize) {
      // Triads aren't remembered, so there is no earlier answer to give here.
      if (!library || isLeftAlone('readTripleData')) return NO_TRIAD
      return timed('readTripleData', () => readTriad(library.call, bufferSize))
    },

    // Without a library the whole chain yields `undefined`, and the result is -1.
    writeTripleData: (...texts) => Number(library?.call('WriteTripleData', texts, []).value ?? -1),

    readToken(bufferSize = 256) {
      if (!library || hangs) return { code: -1, token: '' }
      // A size of zero or less becomes 1, so the output buffer isn't empty.
      const { value, outputs } = library.call('ReadToken', [], [Math.max(1, bufferSize)])
      return { code: Number(value), token: outputs[0] ?? '' }
    },

    writeToken: token => Number(library?.call('WriteToken', [token], []).value ?? -1),

    setDataSaveAddress: address => Number(library?.call('SetDataSaveAddress', [address], []).value ?? -1),

    generateDeviceSign(first, second, salt) {
      // An empty salt is replaced as well. The salt used goes back with the sign, because the sign
      // can't be computed again without it.
      const used = salt || String(Date.now())
      return { salt: used, sign: createHash('md5').update(`${first}${second}${used}`).digest('hex') }
    },

    invoke(name, ...args) {
      if (!library) return { ok: false, error: missingLibrary() }
      // Refused arguments and errors thrown by the library both become a reply with `ok: false`.
      try {
        const call = checkArguments(name, args)
        return { ok: true, value: library.call(call.name, call.inputs, call.outputSizes).value }
      } catch (error) {
        return { ok: false, error: errorText(error) }
      }
    },

    getDllPath: () => library?.path ?? null,

    async probePresenceAsync(options): Promise<PresenceProbeReply> {
      try {
        const reply = await invokeWhenReady('usbxu:native', { op: 'probe', force: options?.force === true })
        const { ms } = reply
        // Set by a timeout alone; any other reply, even a failed one, clears it and allows direct
        // reads again. If the request itself is rejected, the value stays as it was.
        hangs = !reply.ok && reply.timedOut === true
        if (!reply.ok) {
          const { timedOut, error } = reply
          return {
            ok: false,
            exist: attached,
            sn: serialNumber,
            timedOut,
            error: error || 'probe failed',
            ms,
          }
        }
        const { exist, sn } = reply.result as UsbProbeResult
        const { cached } = reply
        remember(exist, sn)
        console.log('[usbxu] probePresenceAsync result', { exist, sn: serialNumber || '(none)', cached, ms })
        // Returns the remembered number, not the reply's, so `sn` is empty whenever `exist` is
        // false.
        return { ok: true, exist, sn: serialNumber, cached, ms }
      } catch (error) {
        return { ok: false, exist: attached, sn: serialNumber, error: errorText(error) }
      }
    },

    onHotplug(listener) {
      const hear = (_event: unknown, event: UsbHotplugEvent) => {
        // Each event starts the cooldown anew, so a burst of events is counted from its last one.
        cooldownEnd = Math.max(cooldownEnd, performance.now() + REENUMERATION_COOLDOWN_MS)
        // Comes before the listener, which may ask for the presence at once and, during the
        // cooldown, gets this remembered answer. An "attach" changes nothing here; a later read or
        // probe finds the kit.
        if (event.kind !== 'attach') remember(false, '')
        listener(event)
      }
      ipcRenderer.on('usbxu:hotplug', hear)
      return () => void ipcRenderer.removeListener('usbxu:hotplug', hear)
    },
  }
}

function missingLibrary(): string {
  return process.platform === 'linux'
    ? 'USB XU 原生库仅支持 Windows 与 macOS'
    : '未找到 USB XU 原生库（DLL / dylib）'
}
