import koffi from 'koffi'
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, describe, expect, test } from 'vitest'
import { isAttached, readSerialNumber, readTriad } from './library'
import { openNativeLibrary } from './native-library'

const KIT = `
#include <stdbool.h>
#include <string.h>
static char kit[3][128], token[256];
bool check_device_exist(void) { return kit[0][0] != 0; }
int get_sn(char *sn) { memset(sn, 'S', 64); return 0; }
int WriteTripleData(const char *a, const char *b, const char *c) {
  strcpy(kit[0], a); strcpy(kit[1], b); strcpy(kit[2], c); return 0;
}
int ReadTripleData(char *a, char *b, char *c) {
  strcpy(a, kit[0]); strcpy(b, kit[1]); strcpy(c, kit[2]); memcpy(c + strlen(c) + 1, "rest", 4); return 7;
}
int SetDataSaveAddress(int address) { return -address; }
int WriteToken(const char *text) { strcpy(token, text); return 0; }
int ReadToken(char *text, int len) { memcpy(text, token, len); return len; }
`

const folder = mkdtempSync(join(tmpdir(), 'kit-'))
afterAll(() => rmSync(folder, { recursive: true }))

function compile(name: string, source: string): string {
  const path = join(folder, name)
  const { stderr } = spawnSync('cc', ['-shared', '-fPIC', '-x', 'c', '-', '-o', path], { input: source })
  if (stderr.length > 0) throw new Error(stderr.toString())
  return path
}
const open = (name: string, source: string) => openNativeLibrary(compile(name, source), () => koffi)

const hasCompiler = spawnSync('cc', ['--version']).status === 0
if (!hasCompiler) console.warn('The calls of native code are not tested: there is no C compiler (cc).')

describe.skipIf(!hasCompiler)('a native library', () => {
  test('takes and gives texts, numbers and truth', () => {
    const call = open('kit.so', KIT)
    expect(isAttached(call)).toBe(false)
    expect(call('WriteTripleData', ['Kamera №1', 'triad', ' secret '], [])).toEqual({ value: 0, outputs: [] })
    expect(isAttached(call)).toBe(true)
    expect(readTriad(call, 16)).toEqual({
      code: 7,
      productID: 'Kamera №1',
      traidID: 'triad',
      secret: 'secret',
    })
    expect(call('SetDataSaveAddress', [42], []).value).toBe(-42)
  })

  test.each([
    ['an even number', 2, true],
    ['a negative number', -2, true],
    ['a bool with garbage above its byte', 0x7f00, false],
  ])('whose answer is %s (%i) has a kit: %s', (_, value, attached) => {
    const call = open(`answers${value}.so`, `int check_device_exist(void) { return ${value}; }`)
    expect(isAttached(call)).toBe(attached)
  })

  test('writes no further than its buffers, even where it is not told their length', () => {
    const call = open('kit.so', KIT)
    expect(readSerialNumber(call, 1)).toEqual({ code: 0, sn: 'S'.repeat(64) })
    call('WriteToken', ['0123456789'], [])
    expect(call('ReadToken', [], [4])).toEqual({ value: 4, outputs: ['0123'] })
  })

  test('that lacks a function says so, and one that is no library can be tried again', () => {
    const call = open('empty.so', '')
    expect(() => isAttached(call)).toThrow(/^DLL 函数绑定失败 \[check_device_exist\]: /)
    const missing = openNativeLibrary(join(folder, 'late.so'), () => koffi)
    expect(() => isAttached(missing)).toThrow('Failed to load shared library')
    compile('late.so', KIT)
    expect(isAttached(missing)).toBe(false)
  })
})
