import { createHash } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import { signedIn, type Capability } from './capability'

export interface UpdateState {
  /** The update that the cloud offers; null when there is none. */
  offer: {
    version: string
    description?: string
    /** The package's size. */
    bytes?: number
    /** The package that arrives doesn't match the announced checksum. */
    damaged?: boolean
    /** The share of the package, from 0 to 1, after which sending stops until this field is removed. */
    heldAt?: number
  } | null
}

export const freshUpdates = (): UpdateState => ({ offer: null })

const PACKAGE_BYTES = 2_000_000
const STEPS = 100

/** The update's package: not an application, but a script that leaves a mark in the user's home folder. */
function packageOf({ version, bytes = PACKAGE_BYTES }: NonNullable<UpdateState['offer']>): Buffer {
  const script = `#!/bin/sh\necho '${version}' > "$HOME/kelvane-update"\nexit\n`
  return Buffer.alloc(Math.max(bytes, script.length), '#').fill(script, 0, script.length)
}

export const updates: Capability = {
  operations: {
    'userservice/user/check-update'(call) {
      signedIn(call)
      const { offer } = call.state.updates
      if (!offer) return { platforms: [] }
      const content = packageOf(offer)
      const entry = {
        architecture: 'ALL',
        targetVersion: offer.version,
        hasUpdate: true,
        downloadUrl: `${call.origin}/packages/kelvane`,
        sha256: createHash('sha256').update(content).digest('hex'),
        fileSize: content.length,
        description: offer.description ?? 'Meetings open faster.',
        releaseTime: Date.UTC(2026, 11, 29),
      }
      return { platforms: ['WINDOWS', 'MACOS', 'LINUX'].map(platform => ({ platform, ...entry })) }
    },
  },
  content: {
    async 'GET /packages/kelvane'({ state }, response) {
      const { offer } = state.updates
      if (!offer) return void response.writeHead(404).end()
      const content = packageOf(offer)
      if (offer.damaged) content.write('?', content.length - 1)
      response.writeHead(200, { 'Content-Length': content.length })
      for (let step = 0; step < STEPS && !response.destroyed; step++) {
        while (step >= (offer.heldAt ?? 1) * STEPS && !response.destroyed) await sleep(50)
        const [start = 0, end] = [step, step + 1].map(edge => Math.floor((edge / STEPS) * content.length))
        response.write(content.subarray(start, end))
      }
      response.end()
    },
  },
}
