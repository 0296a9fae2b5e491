import { delimiter, join } from 'node:path'
import { EARLIER_RUNTIME, runtimeStandIns } from '../../scripts/build'

/** Folders of real agent runtimes, today's first. `npm run test:runtime` names them. */
const folders = process.env['KELVANE_RUNTIMES']?.split(delimiter)
const [first = '', second = ''] = folders ?? [runtimeStandIns.TERNWICK_REPO_ROOT, EARLIER_RUNTIME]

/** The environment in which the application runs the agent runtime that lies in this folder. */
const runtimeIn = (folder: string) => ({
  TERNWICK_REPO_ROOT: folder,
  ...(folders && { KELVANE_SHELL_NODE: join(folder, 'node_modules/node/bin/node') }),
})

export const todays = runtimeIn(first)
export const earlier = runtimeIn(second)

/** For tests in which both do the same. */
export const eachRuntime = [
  ['today’s runtime', todays],
  ['an earlier runtime', earlier],
] as const
