/** "CN-P-V1.2" for "1.2.3": region, channel, and the version's first two numbers. A finished code is kept. */
export function formatAppVersionCode(version: string): string {
  const text = version.trim()
  if (/^(CN|IN)-[DPR]-V\d+\.\d+$/i.test(text)) return text.toUpperCase()
  const [, numbers] = /^v?(\d+\.\d+)/i.exec(text) ?? []
  return `CN-P-${numbers ? `V${numbers}` : text}`
}
