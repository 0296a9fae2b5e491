import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UsbNativeReply } from '#contract/usb'
import { createUsbNativeHost } from './usb-native-host'
import { createUsbWorkerThread, type WorkerRequest } from './usb-worker-thread'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A thread that answers when the test says so. `return()` lets a hanging call come back. */
class FakeThread extends EventEmitter {
  requests: WorkerRequest[] = []
  postMessage = (request: WorkerRequest) => void this.requests.push(request)
  answer(result: unknown, request = this.requests.shift()) {
    this.emit('message', { ...request, ok: true, ms: 1, result })
  }
  return = () => this.emit('exit', 1)
  ready = () => this.emit('message', 'ready')
}

function start({ startMs = 0 } = {}) {
  const threads: FakeThread[] = []
  const worker = createUsbWorkerThread(() => {
    const thread = new FakeThread()
    threads.push(thread)
    setTimeout(thread.ready, startMs)
    return thread as never
  })
  return { host: createUsbNativeHost(worker), worker, threads }
}

const KIT = { exist: true, sn: 'KV-7', nativePath: '/lib' }

test('two probes at once reach the kit only once, but a forced probe always does', async () => {
  const { host, threads } = start()
  const replies = [host.invoke({ op: 'probe' }), host.invoke(), host.invoke({ op: 'probe', force: true })]
  expect(threads[0]?.requests).toHaveLength(2)
  threads[0]?.answer(KIT)
  threads[0]?.answer(KIT)
  for (const reply of replies) expect(await reply).toMatchObject({ ok: true, result: KIT })
})

test('a kit that was just plugged in is left alone, except by a forced probe', async () => {
  const { host, threads } = start()
  const first = host.invoke()
  threads[0]?.answer(KIT)
  await first
  host.startCooldown(1200)
  host.forgetKit()
  expect(await host.invoke()).toMatchObject({
    cached: true,
    result: { exist: false, sn: '', nativePath: '/lib' },
  })
  expect(await host.invoke({ op: 'readTriple' })).toEqual({
    ok: false,
    ms: 0,
    error: 'reenumeration-cooldown',
  })
  void host.invoke({ op: 'probe', force: true })
  expect(threads[0]?.requests).toHaveLength(1)
  vi.setSystemTime(0) // a computer's clock that is set back holds nothing up
  vi.advanceTimersByTime(1200)
  void host.invoke({ op: 'readTriple' })
  expect(threads[0]?.requests).toHaveLength(2)
})

test('a hanging call fails all waiting requests and ends its thread, and late answers are dropped', async () => {
  const { host, threads } = start()
  const hanging = host.invoke()
  const queued = host.invoke({ op: 'ping' })
  const request = threads[0]?.requests[0]
  await vi.advanceTimersByTimeAsync(2500)
  const timedOut = { ok: false, ms: 2500, timedOut: true }
  expect(await hanging).toEqual({ ...timedOut, error: 'usb-native timeout after 2500ms (probe)' })
  expect(await queued).toEqual({ ...timedOut, error: 'timeout:probe' })
  // A thread that is terminated while it loads a native library would abort the whole process.
  expect(threads[0]?.requests.at(-1)).toEqual({ op: 'end' })

  const next = host.invoke()
  threads[0]?.answer({ exist: false, sn: '', nativePath: null }, request)
  threads[1]?.answer(KIT)
  expect(await next).toMatchObject({ ok: true, result: KIT })
})

test('a thread that starts slowly has all its time for the first call, one that never starts is replaced', async () => {
  const { host, threads } = start({ startMs: 20_000 })
  const first = host.invoke()
  await vi.advanceTimersByTimeAsync(22_000)
  threads[0]?.answer(KIT)
  expect(await first).toMatchObject({ ok: true, ms: 22_000, result: KIT })

  const stuck = start({ startMs: 40_000 })
  const lost = stuck.host.invoke()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await lost).toMatchObject({ ok: false, timedOut: true, error: 'timeout:start' })
  void stuck.host.invoke()
  expect(stuck.threads).toHaveLength(2)
})

test('while two threads hang, no third is started until a call returns', async () => {
  const { host, worker, threads } = start()
  for (let attempt = 0; attempt < 2; attempt++) {
    const hanging = host.invoke()
    await vi.advanceTimersByTimeAsync(2500)
    await hanging
  }
  expect(await host.invoke()).toMatchObject({ ok: false, ms: 0, timedOut: true })
  expect(threads).toHaveLength(2)
  expect(worker.isBlocked()).toBe(true)

  threads[0]?.return()
  const answered: Promise<UsbNativeReply> = host.invoke()
  threads[2]?.answer(KIT)
  expect(await answered).toMatchObject({ ok: true })
  threads[1]?.return()
  expect(worker.isBlocked()).toBe(false)
})

test('a thread that fails or cannot start leaves nobody waiting', async () => {
  const { host, threads } = start()
  const lost = host.invoke()
  threads[0]?.emit('exit', 3)
  expect(await lost).toMatchObject({ ok: false, error: 'worker-exit:3', timedOut: false })

  const broken = createUsbNativeHost(
    createUsbWorkerThread(() => {
      throw new Error('no memory')
    }),
  )
  expect(await broken.invoke()).toMatchObject({ ok: false, error: 'no memory' })
})
