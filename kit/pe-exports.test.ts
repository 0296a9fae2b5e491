import { expect, test } from 'vitest'
import { readPeExportNames } from './pe-exports'

/** A Windows library with one section, loaded at 0x1000 from 0x200 on, that exports these names. */
function windowsLibrary(names: string[], magic: number): Buffer {
  const image = Buffer.alloc(0x400)
  const [signature, optionalSize] = [0x80, 0xf0]
  const optional = signature + 24
  image.write('MZ')
  image.writeUInt32LE(signature, 0x3c)
  image.write('PE', signature)
  image.writeUInt16LE(1, signature + 6)
  image.writeUInt16LE(optionalSize, signature + 20)
  image.writeUInt16LE(magic, optional)
  image.writeUInt32LE(0x1000, optional + (magic === 0x20b ? 112 : 96))
  image.writeUInt32LE(0x100, optional + (magic === 0x20b ? 116 : 100))
  const section = optional + optionalSize
  for (const [index, value] of [0x200, 0x1000, 0x200, 0x200].entries())
    image.writeUInt32LE(value, section + 8 + 4 * index)
  image.writeUInt32LE(names.length, 0x200 + 24)
  image.writeUInt32LE(0x1040, 0x200 + 32)
  let at = 0x100
  for (const [index, name] of names.entries()) {
    image.writeUInt32LE(0x1000 + at, 0x240 + 4 * index)
    at += image.write(`${name}\0`, 0x200 + at)
  }
  return image
}

test.each([0x20b, 0x10b])('the exports of a library with magic %i are listed in order, each once', magic => {
  const names = ['get_sn', 'ReadToken', 'get_sn', 'WriteToken']
  expect(readPeExportNames(windowsLibrary(names, magic))).toEqual(['ReadToken', 'WriteToken', 'get_sn'])
})

test('damaged files export nothing and break nothing', () => {
  const whole = windowsLibrary(['get_sn'], 0x20b)
  for (let length = 0; length < 0x240; length += 3)
    expect(readPeExportNames(whole.subarray(0, length))).toEqual([])
  for (let offset = 0; offset < 0x240; offset++) {
    const damaged = Buffer.from(whole)
    damaged.fill(0xff, offset, offset + 4)
    expect(readPeExportNames(damaged)).toBeInstanceOf(Array)
  }
})
