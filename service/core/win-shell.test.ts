import { expect, test } from 'vitest'
import { appendNodeRequireToNodeOptions, needsWinShell, quoteForCmd } from './win-shell'

/** How Windows' command interpreter reads a line: quotes switch its special characters off, a caret one of them. */
function interpret(line: string): string {
  let quoted = false
  let out = ''
  for (let i = 0; i < line.length; i++) {
    const char = line[i] ?? ''
    if (char === '^' && !quoted) out += line[++i] ?? ''
    else if (!quoted && /[&|<>()]/.test(char)) throw new Error(`the interpreter acts on ${char}`)
    else {
      if (char === '"') quoted = !quoted
      out += char
    }
  }
  return out
}

/** How a program takes its command line apart. */
function parseArguments(line: string): string[] {
  const found: string[] = []
  let argument: string | undefined
  let quoted = false
  for (const [piece, slashes = '', quote] of line.matchAll(/(\\*)(")|\\+|[^\\"]/g)) {
    if (!quote) {
      if (piece !== ' ' || quoted) argument = (argument ?? '') + piece
      else if (argument !== undefined) [argument] = [undefined, found.push(argument)]
      continue
    }
    argument = (argument ?? '') + '\\'.repeat(slashes.length / 2)
    if (slashes.length % 2) argument += '"'
    else quoted = !quoted
  }
  return argument === undefined ? found : [...found, argument]
}

test.each([
  'plain',
  '',
  'two words',
  'a&b|c<d>e^f(g)h!',
  '100% & %PATH%',
  'say "hi" & del x',
  '"',
  'C:\\my dir\\',
  'back\\"slash\\\\"',
  '%\\%',
])('a program receives exactly %j', value => {
  const line = `${quoteForCmd(value, {}, 'win32')} next`
  expect(parseArguments(interpret(line))).toEqual([value, 'next'])
  const batchLine = `${quoteForCmd(value, { batch: true }, 'win32')} next`
  expect(parseArguments(interpret(interpret(batchLine)))).toEqual([value, 'next'])
})

test('no variable’s name is left between percent signs', () => {
  expect(quoteForCmd('%PATH%', {}, 'win32')).toBe('^%"PATH"^%')
})

test('quotes only where it is needed, and never twice', () => {
  expect(quoteForCmd('C:\\my dir\\uv.exe', {}, 'win32')).toBe('"C:\\my dir\\uv.exe"')
  expect(quoteForCmd('"C:\\my dir\\uv.exe"', {}, 'win32')).toBe('"C:\\my dir\\uv.exe"')
  expect(quoteForCmd('a & b', {}, 'linux')).toBe('a & b')
  expect(() => quoteForCmd('a\nb', {}, 'win32')).toThrow('line break')
})

test('only a program without a full path needs the interpreter, and only on Windows', () => {
  const programs = ['uv', 'bin\\uv.exe', 'C:\\uv.exe', '\\\\server\\uv.exe']
  expect(programs.map(program => needsWinShell(program, 'win32'))).toEqual([true, true, false, false])
  expect(needsWinShell('uv', 'linux')).toBe(false)
})

test('a module to load joins the options that are there', () => {
  expect(appendNodeRequireToNodeOptions('--no-warnings', 'C:\\a b\\c.cjs', 'win32')).toBe(
    '--no-warnings --require "C:/a b/c.cjs"',
  )
  expect(appendNodeRequireToNodeOptions(undefined, '/a', 'linux')).toBe('--require "/a"')
})
