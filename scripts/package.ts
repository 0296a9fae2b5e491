import build, { run } from './build'

/** Makes this system's installers in `release`. Arguments go to electron-builder, for example `--arm64`. */
export default async function packageApplication(args: string[]): Promise<void> {
  await build()
  console.log(await run('electron-builder', ['--publish', 'never', ...args]))
}
