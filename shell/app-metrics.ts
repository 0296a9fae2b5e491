import type { ProcessMetric } from 'electron'
import { execFileSync } from 'node:child_process'

/**
 * The processes of Chromium's services. Electron knows them without a question, so the answer can't wait for the
 * debugging protocol. On Windows the application has Chromium do without the only one that it looks for.
 */
export function getAppMetrics(): ProcessMetric[] {
  if (process.platform === 'win32') return []
  const listed = execFileSync('ps', ['-A', '-ww', '-o', 'pid=,ppid=,args='], {
    encoding: 'utf8',
    maxBuffer: 64 * 1024 * 1024,
  })
  const parents = new Map<number, number>()
  const services: { pid: number; serviceName: string }[] = []
  for (const line of listed.split('\n')) {
    const [, pid, parent, command = ''] = /^ *(\d+) +(\d+) (.*)/.exec(line) ?? []
    parents.set(Number(pid), Number(parent))
    const [, serviceName] = / --utility-sub-type=(\S+)/.exec(command) ?? []
    if (serviceName) services.push({ pid: Number(pid), serviceName })
  }
  const isOurs = (pid: number | undefined): boolean =>
    pid !== undefined && (pid === process.pid || isOurs(parents.get(pid)))
  return services
    .filter(({ pid }) => isOurs(pid))
    .map(service => ({ type: 'Utility', ...service }) as ProcessMetric)
}
