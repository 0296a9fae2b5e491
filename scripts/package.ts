import { findGaps } from '../contract/build-settings-table'
import build from './build'
import { run } from './programs'
import { describeMissingPackages } from './runtime-packages'

/**
 * Makes installers in the folder `release`, for this computer's system and processor: native packages are installed for
 * no others. Arguments such as `--dir` are passed on to electron-builder.
 */
export default async function packageApplication(args: string[]): Promise<void> {
  if (!process.env['KELVANE_CLOUD_URL']) {
    console.error('Name the cloud in KELVANE_CLOUD_URL: an installed application finds no stand-in of it.')
    process.exit(1)
  }
  await build()
  console.log(await run('electron-builder', ['--publish', 'never', ...args]))
  const gaps = findGaps(process.env)
  if (gaps.length > 0) console.log(`Settings that are missing for users:\n  ${gaps.join('\n  ')}`)
  const lack = describeMissingPackages()
  if (lack) console.log(lack)
}
