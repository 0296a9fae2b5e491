import { createHash, randomUUID } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { runCommand } from '../core/run-command'

const TIMEOUT_MS = 5000

/** Names this computer, the same at every call, without telling the identifier that the system gave it. */
export async function readMachineId(): Promise<string> {
  // A computer whose identifier can't be read gets a random one, which the caller stores.
  const identifier = await readSystemIdentifier().catch(() => randomUUID())
  return createHash('sha256').update(`kelvane ${identifier}`).digest('hex')
}

async function readSystemIdentifier(): Promise<string> {
  if (process.platform === 'darwin') {
    return await find(/"IOPlatformUUID" = "(.+)"/, 'ioreg', '-rd1', '-c', 'IOPlatformExpertDevice')
  }
  if (process.platform === 'win32') {
    const key = 'HKLM\\SOFTWARE\\Microsoft\\Cryptography'
    return await find(/MachineGuid\s+REG_SZ\s+(\S+)/, 'reg', 'query', key, '/v', 'MachineGuid')
  }
  return await readFile('/etc/machine-id', 'utf8')
}

async function find(pattern: RegExp, program: string, ...args: string[]): Promise<string> {
  const { stdout } = await runCommand(program, args, { timeoutMs: TIMEOUT_MS })
  const [, identifier] = pattern.exec(stdout) ?? []
  if (!identifier) throw new Error(`${program} names no identifier`)
  return identifier
}
