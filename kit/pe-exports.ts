const SECTION_HEADER_BYTES = 40

/** Names that a Windows library (PE/COFF) exports, sorted. Empty for anything else. */
export function readPeExportNames(image: Buffer): string[] {
  if (image.length < 256 || image.toString('latin1', 0, 2) !== 'MZ') return []
  const signature = image.readUInt32LE(0x3c)
  if (signature === 0 || signature + 24 > image.length || image.readUInt32LE(signature) !== 0x4550) return []

  const optionalHeader = signature + 24
  const sectionCount = image.readUInt16LE(signature + 6)
  const sectionTable = optionalHeader + image.readUInt16LE(signature + 20)
  if (sectionTable > image.length || optionalHeader + 2 > image.length) return []
  const isPe32Plus = image.readUInt16LE(optionalHeader) === 0x20b
  const exportEntry = optionalHeader + (isPe32Plus ? 112 : 96)
  if (exportEntry + 8 > image.length) return []
  const [exportAddress, exportSize] = [image.readUInt32LE(exportEntry), image.readUInt32LE(exportEntry + 4)]
  if (exportAddress === 0 || exportSize === 0) return []

  const offsetOf = (address: number) => rvaToFileOffset(image, address, sectionTable, sectionCount)
  const directory = offsetOf(exportAddress)
  if (directory === undefined || directory + 40 > image.length) return []
  const nameCount = image.readUInt32LE(directory + 24)
  const pointers = offsetOf(image.readUInt32LE(directory + 32))
  if (pointers === undefined) return []

  const names = new Set<string>()
  const end = Math.min(image.length - 4, pointers + (nameCount - 1) * 4)
  for (let pointer = pointers; pointer <= end; pointer += 4) {
    const start = offsetOf(image.readUInt32LE(pointer))
    if (start !== undefined && start < image.length) names.add(readCStringAt(image, start))
  }
  names.delete('')
  return [...names].sort()
}

/** The offset in the file that belongs to an address in the loaded image. */
function rvaToFileOffset(
  image: Buffer,
  address: number,
  sectionTable: number,
  sectionCount: number,
): number | undefined {
  for (let index = 0; index < sectionCount; index++) {
    const header = sectionTable + index * SECTION_HEADER_BYTES
    if (header + SECTION_HEADER_BYTES > image.length) return undefined
    const virtualSize = image.readUInt32LE(header + 8)
    const virtualAddress = image.readUInt32LE(header + 12)
    const rawSize = image.readUInt32LE(header + 16)
    if (address >= virtualAddress && address < virtualAddress + Math.max(virtualSize, rawSize))
      return image.readUInt32LE(header + 20) + address - virtualAddress
  }
  return undefined
}

function readCStringAt(image: Buffer, start: number): string {
  const end = image.indexOf(0, start)
  return image.toString('utf8', start, end < 0 ? image.length : end)
}
