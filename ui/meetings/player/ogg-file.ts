/** Opus counts in samples of 48 kHz, whatever was recorded. */
const SAMPLES_PER_PACKET = 960
/** A page has room for 255 segments of 255 bytes; the longest packets take 16 of them. */
const PACKETS_PER_PAGE = 15

const FIRST_PAGE = 2
const LAST_PAGE = 4

/** Wraps Opus packets of 20 ms, one channel, in a sound file: no player takes bare packets. */
export function oggFile(packets: Uint8Array[]): Blob {
  const pages = [oggPage([opusHead()], 0, 0, FIRST_PAGE), oggPage([opusTags()], 1, 0)]
  for (let at = 0; at < packets.length; at += PACKETS_PER_PAGE) {
    const end = Math.min(at + PACKETS_PER_PAGE, packets.length)
    const kind = end === packets.length ? LAST_PAGE : 0
    pages.push(oggPage(packets.slice(at, end), pages.length, end * SAMPLES_PER_PACKET, kind))
  }
  return new Blob(pages, { type: 'audio/ogg' })
}

/** `samples` is how much sound there is up to the end of the page. */
function oggPage(packets: Uint8Array[], number: number, samples: number, kind = 0): Uint8Array<ArrayBuffer> {
  // A packet ends with its first segment that isn't full.
  const segments = packets.flatMap(({ length }) => [
    ...Array.from({ length: Math.floor(length / 255) }, () => 255),
    length % 255,
  ])
  const headerBytes = 27 + segments.length
  const page = new Uint8Array(packets.reduce((size, { length }) => size + length, headerBytes))
  const view = new DataView(page.buffer)
  page.set(letters('OggS'))
  page[5] = kind
  view.setBigUint64(6, BigInt(samples), true)
  view.setUint32(18, number, true)
  page[26] = segments.length
  page.set(segments, 27)
  let at = headerBytes
  for (const packet of packets) {
    page.set(packet, at)
    at += packet.length
  }
  view.setUint32(22, checksum(page), true)
  return page
}

function opusHead(): Uint8Array {
  const head = new Uint8Array(19)
  head.set(letters('OpusHead'))
  head[8] = 1 // version
  head[9] = 1 // channels
  new DataView(head.buffer).setUint32(12, 16_000, true) // what was recorded
  return head
}

/** The second header that Ogg demands, with an empty maker's name and no comments. */
function opusTags(): Uint8Array {
  const tags = new Uint8Array(16)
  tags.set(letters('OpusTags'))
  return tags
}

const letters = (text: string) => new TextEncoder().encode(text)

/** The remainder of each byte in Ogg's checksum. */
const REMAINDERS = Uint32Array.from({ length: 256 }, (_, byte) => {
  let remainder = byte << 24
  for (let bit = 0; bit < 8; bit++) remainder = (remainder << 1) ^ (remainder < 0 ? 0x04c11db7 : 0)
  return remainder
})

function checksum(bytes: Uint8Array): number {
  let sum = 0
  for (const byte of bytes) sum = (sum << 8) ^ (REMAINDERS[(sum >>> 24) ^ byte] ?? 0)
  return sum >>> 0
}
