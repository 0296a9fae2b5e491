import { expect, test } from 'vitest'
import { MAX_OUTPUT_BYTES, runCommand } from './run-command'

const run = (script: string, timeoutMs = 10_000, signal?: AbortSignal) =>
  runCommand(process.execPath, ['-e', script, 'a "b" $HOME;'], { timeoutMs, ...(signal && { signal }) })

test('gives exit code and both outputs, and changes no argument', async () => {
  const script = 'console.log(process.argv[1]); console.error("é"); process.exitCode = 3'
  expect(await run(script)).toEqual({ code: 3, stdout: 'a "b" $HOME;\n', stderr: 'é\n', timedOut: false })
})

test.skipIf(process.platform === 'win32')(
  'a program that hangs is ended, and nobody waits for the programs it has started',
  async () => {
    const started = performance.now()
    // A shell begins at once, even on a busy computer.
    const hanging = runCommand('sh', ['-c', 'sleep 20 & echo begun; wait'], { timeoutMs: 700 })
    expect(await hanging).toEqual({ code: null, stdout: 'begun\n', stderr: '', timedOut: true })
    expect(performance.now() - started).toBeLessThan(15_000)
  },
)

test('an abort ends the program; a program that doesn’t exist is an error', async () => {
  const stop = new AbortController()
  const waiting = run('setInterval(() => {}, 1000)', 10_000, stop.signal)
  stop.abort(new Error('left'))
  await expect(waiting).rejects.toThrow('left')
  await expect(runCommand('no-such-program', [], { timeoutMs: 1000 })).rejects.toThrow('no-such-program')
})

test('of an endless output only the beginning is kept', async () => {
  const cut: string[] = []
  const script = `for (let i = 0; i < 11; i++) process.stdout.write('é'.repeat(2 ** 19))`
  const { stdout } = await runCommand(process.execPath, ['-e', script], {
    timeoutMs: 10_000,
    onCut: output => cut.push(output),
  })
  expect(Buffer.byteLength(stdout)).toBe(MAX_OUTPUT_BYTES)
  expect(cut).toEqual(['stdout'])
})
