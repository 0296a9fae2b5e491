import { parseFoundSkills } from '../service/skills/registry-output'
import { report } from './report'

const ROWS = 1000

/** How long it takes to understand what the skill registry's tool has printed. */
export default function registryOutput(): void {
  const row = (index: number) =>
    `\u001B[1mskill-${index}\u001B[22m  v1.${index}.0  ${'Does one thing and does it well. '.repeat(4)}(0.812)`
  const output = Array.from({ length: ROWS }, (_, index) => row(index)).join('\n')
  const parsing = time(() => {
    if (parseFoundSkills(output).length !== ROWS) throw new Error('Rows are missing')
  })
  report(
    '1,000 rows of the registry',
    parsing,
    ['splitting them into lines', time(() => output.split('\n'))],
    20,
  )
}

/** How long the first run takes, before the engine has optimised the code. */
function time(work: () => void): number {
  const begun = performance.now()
  work()
  return performance.now() - begun
}
