import { expect, test, vi } from 'vitest'
import { logger } from '../../core/logger'
import { GatewayStderr } from './gateway-stderr'

function write(...chunks: (string | Buffer)[]) {
  const lines: string[] = []
  const spies = (['debug', 'warn'] as const).map(level =>
    vi.spyOn(logger, level).mockImplementation(line => void lines.push(`${level} ${line}`)),
  )
  const stderr = new GatewayStderr()
  for (const chunk of chunks) stderr.write(Buffer.from(chunk))
  stderr.end()
  for (const spy of spies) spy.mockRestore()
  return { stderr, lines }
}

test('a line, and a letter, may come in two parts, and in colours', () => {
  const letter = Buffer.from('é')
  const { stderr } = write(
    'unrecog',
    'nized key\r\n\n \x1b[91mcaf',
    letter.subarray(0, 1),
    letter.subarray(1),
    '\x1b[39m\nlast',
  )
  expect(stderr.recentLines).toEqual(['unrecognized key', 'café', 'last'])
})

test('the log gets each line once, and a word about its repeats', () => {
  const { lines, stderr } = write(
    'oops\n'.repeat(120),
    'ExperimentalWarning: x\n',
    'openclaw-control-ui token_mismatch\n',
  )
  expect(lines).toEqual([
    'warn [Gateway stderr] oops',
    'debug [Gateway stderr] (suppressed 50 repeats) oops',
    'debug [Gateway stderr] (suppressed 100 repeats) oops',
    'debug [Gateway stderr] ExperimentalWarning: x',
  ])
  expect(stderr.recentLines).toHaveLength(120)
  expect(stderr.recentLines.at(-1)).toContain('token_mismatch')
})

test('only so many different lines are remembered', () => {
  const many = Array.from({ length: 1000 }, (_, index) => `line ${index}\n`).join('')
  const { lines } = write('first\n', 'line 999\n', many, 'line 999\n', 'first\n')
  expect(lines.filter(line => line.endsWith('first'))).toHaveLength(2)
  expect(lines.filter(line => line.endsWith('line 999'))).toHaveLength(1)
})

test('a gateway that stays without ever answering is told', () => {
  const onStranded = vi.fn<() => void>()
  const stderr = new GatewayStderr(undefined, onStranded)
  stderr.write(Buffer.from('startup failed: x. Process will stay alive; fix the issue and restart.\n'))
  expect(onStranded).toHaveBeenCalledOnce()
})
