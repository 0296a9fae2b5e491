import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

// Only a context that is made after this flag has the function.
setFlagsFromString('--expose-gc')
const collectGarbage = runInNewContext('gc') as () => void

export const median = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN

/** How many milliseconds the work takes. */
export async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/** The most bytes that this process has used at any time so far. */
export const peakMemory = (): number => process.resourceUsage().maxRSS * 1024

/** Bytes that this process uses now, buffers included, without garbage. */
export function memoryInUse(): number {
  collectGarbage()
  const { heapUsed, external } = process.memoryUsage()
  return heapUsed + external
}
