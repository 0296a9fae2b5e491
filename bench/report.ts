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
  // Setting the exit code doesn't end the process, so later figures are still printed.
  if (!kept) process.exitCode = 1
}

const MB = 1024 * 1024

export function reportBytes(what: string, bytes: number, limit: number): void {
  // The unrounded bytes decide: 60.4 MB is printed as 60 MB and is still over a limit of 60 MB.
  const kept = bytes < limit
  console.log(
    `${what}: ${Math.round(bytes / MB)} MB (${kept ? 'within' : 'OVER'} the limit of ${limit / MB} MB)`,
  )
  if (!kept) process.exitCode = 1
}
