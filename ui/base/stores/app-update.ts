import type { BridgeObjects } from '#contract/bridge'
import type { SystemArchitectureInfo } from '#contract/updates'
import { isRecord } from '../read-record'

/** A package of a newer version, made for this computer. */
export interface AppUpdate {
  version: string
  url: string
  filename: string
  /** In hexadecimal digits: SHA-256, or MD5 where the cloud has only that. */
  digest: string
  /** In bytes; 0 while unknown. */
  size: number
  description: string
  releasedAt?: Date
}

export interface Computer {
  platform: BridgeObjects['bridge']['platform']
  architecture: SystemArchitectureInfo['architecture']
}

/** `names`: how the cloud may call the platform. */
const PLATFORMS = {
  win32: { names: ['WINDOWS', 'WIN', 'WIN32'], label: 'win', type: 'exe' },
  darwin: { names: ['MACOS', 'MAC', 'DARWIN'], label: 'mac', type: 'zip' },
  linux: { names: ['LINUX', 'LINUX_X64'], label: 'linux', type: 'AppImage' },
}

type Entry = Record<string, unknown>
const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

/** Finds the package for this computer in the cloud's answer, if it is of another version. */
export function readUpdate(
  answer: unknown,
  currentVersion: string,
  computer: Computer,
): AppUpdate | undefined {
  const platforms = isRecord(answer) && Array.isArray(answer['platforms']) ? answer['platforms'] : []
  const entry = chooseEntry(platforms.filter(isRecord), computer)
  if (!entry?.['hasUpdate']) return undefined
  const version = text(entry['targetVersion'])
  const url = text(entry['downloadUrl'])
  const digest = [entry['sha256'], entry['md5']]
    .map(text)
    .find(digits => /^([\da-f]{64}|[\da-f]{32})$/i.test(digits))
  if (!version || version === currentVersion || !url || !digest) return undefined

  const { label, type } = PLATFORMS[computer.platform]
  const processor = computer.architecture === 'ARM64' ? 'arm64' : 'x64'
  const releasedAt = new Date(entry['releaseTime'] as string | number)
  return {
    version,
    url,
    filename: `Kelvane-${version}-${label}-${processor}.${type}`,
    digest,
    size: Math.max(0, Number(entry['fileSize']) || 0),
    description: text(entry['description']),
    ...(releasedAt.getTime() > 0 && { releasedAt }),
  }
}

/** The package for this processor, else the last one for all processors, else the first that names no processor. */
function chooseEntry(entries: Entry[], { platform, architecture }: Computer): Entry | undefined {
  const ours = entries.filter(entry =>
    PLATFORMS[platform].names.includes(text(entry['platform']).toUpperCase()),
  )
  const processorOf = (entry: Entry) => text(entry['architecture']).toUpperCase()
  return (
    ours.find(entry => processorOf(entry) === architecture) ??
    ours.findLast(entry => processorOf(entry) === 'ALL') ??
    ours.find(entry => processorOf(entry) === '')
  )
}
