import build, { run } from './build'

/**
 * Makes this system's installers in `release`, for processors like this computer's: only their native packages are
 * installed. Arguments go to electron-builder, for example `--dir`.
 */
export default async function packageApplication(args: string[]): Promise<void> {
  if (!process.env['KELVANE_CLOUD_URL']) {
    console.error('Name the cloud in KELVANE_CLOUD_URL: an installed application finds no stand-in of it.')
    process.exit(1)
  }
  await build()
  console.log(await run('electron-builder', ['--publish', 'never', ...args]))
}
