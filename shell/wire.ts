/**
 * Carries values between a page and the service process as Electron's request channel does:
 * what JSON would lose (bytes, dates, nothing) arrives unharmed. Used on both sides.
 */

type Tagged =
  | { $: 'nothing' }
  | { $: 'bytes'; part: number }
  | { $: 'date'; time: number }
  | { $: 'object'; value: Record<string, unknown> }

/** A message without bytes is text; one with bytes is a frame: length and text of the JSON, then each part. */
export function encode(message: unknown): string | Uint8Array<ArrayBuffer> {
  const parts: Uint8Array[] = []
  const text = JSON.stringify(tag(message, parts))
  if (parts.length === 0) return text
  const json = new TextEncoder().encode(text)
  const pieces = [json, ...parts]
  const frame = new Uint8Array(pieces.reduce((size, piece) => size + 4 + piece.length, 0))
  const lengths = new DataView(frame.buffer)
  let at = 0
  for (const piece of pieces) {
    lengths.setUint32(at, piece.length)
    frame.set(piece, at + 4)
    at += 4 + piece.length
  }
  return frame
}

export function decode(frame: string | ArrayBuffer | Uint8Array): unknown {
  if (typeof frame === 'string') return untag(JSON.parse(frame), [])
  const bytes = frame instanceof Uint8Array ? frame : new Uint8Array(frame)
  const lengths = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const pieces: Uint8Array[] = []
  for (let at = 0; at < bytes.length;) {
    const length = lengths.getUint32(at)
    // A copy, since the receiver may keep a piece long after the frame is gone.
    pieces.push(bytes.slice(at + 4, at + 4 + length))
    at += 4 + length
  }
  const [json = new Uint8Array(), ...parts] = pieces
  return untag(JSON.parse(new TextDecoder().decode(json)), parts)
}

function tag(value: unknown, parts: Uint8Array[]): unknown {
  if (value === undefined) return { $: 'nothing' } satisfies Tagged
  if (typeof value === 'function' || typeof value === 'symbol')
    throw new Error('An object could not be cloned.')
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) {
    const bytes =
      value instanceof ArrayBuffer
        ? new Uint8Array(value)
        : new Uint8Array(value.buffer, value.byteOffset, value.byteLength)
    return { $: 'bytes', part: parts.push(bytes) - 1 } satisfies Tagged
  }
  if (value instanceof Date) return { $: 'date', time: value.getTime() } satisfies Tagged
  if (Array.isArray(value)) return value.map(item => tag(item, parts))
  const plain: Record<string, unknown> = {}
  for (const [key, item] of Object.entries(value)) if (item !== undefined) plain[key] = tag(item, parts)
  return '$' in plain ? ({ $: 'object', value: plain } satisfies Tagged) : plain
}

function untag(value: unknown, parts: Uint8Array[]): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(item => untag(item, parts))
  const untagAll = (record: object) =>
    Object.fromEntries(Object.entries(record).map(([key, item]) => [key, untag(item, parts)]))
  if (!('$' in value)) return untagAll(value)
  const tagged = value as Tagged
  switch (tagged.$) {
    case 'nothing':
      return undefined
    case 'bytes':
      return parts[tagged.part]
    case 'date':
      return new Date(tagged.time)
    case 'object':
      return untagAll(tagged.value)
  }
}
