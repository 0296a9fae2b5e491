/** Prints a measured time beside its baseline and its limit, all in milliseconds. */
export function report(
  what: string,
  measured: number,
  baseline: [name: string, time: number],
  limit: number,
) {
  const kept = measured < limit
  console.log(`${what}: ${measured.toFixed(1)} ms (${kept ? 'within' : 'OVER'} the limit of ${limit} ms)`)
  console.log(`  ${baseline[0]}: ${baseline[1].toFixed(1)} ms`)
  if (!kept) process.exitCode = 1
}
