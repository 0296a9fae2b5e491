import { app } from 'electron'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { AS_NODE } from '../../core/run-script'
import { getOpenClawDir, getOpenClawEntryPath } from '../../runtime-files/folders'
import { getCliTargetPath, getPackagedCliWrapperPath } from './cli-paths'

/** What the user types in a terminal to run the command-line tool, in PowerShell on Windows. */
export function getOpenClawCliCommand(
  platform = process.platform,
  isPackaged = app.isPackaged,
  exists = existsSync,
): string {
  const [link, entry] = [getCliTargetPath(), getOpenClawEntryPath()]
  if (platform === 'win32') {
    const launcher = isPackaged
      ? getPackagedCliWrapperPath(platform)
      : installedPackageCommand('openclaw.cmd')
    if (exists(launcher)) return `& ${quoteForPowerShell(launcher)}`
    if (!isPackaged) return `node ${quoteForPowerShell(entry)}`
    return `$env:${AS_NODE}=1; & ${quoteForPowerShell(process.execPath)} ${quoteForPowerShell(entry)}`
  }
  if (exists(link)) return quoteForPosix(link)
  if (platform === 'linux' && exists('/usr/local/bin/openclaw')) return '/usr/local/bin/openclaw'
  if (isPackaged) return `${AS_NODE}=1 ${quoteForPosix(process.execPath)} ${quoteForPosix(entry)}`
  const command = installedPackageCommand('openclaw')
  return exists(command) ? quoteForPosix(command) : `node ${quoteForPosix(entry)}`
}

/** npm puts the programs of installed packages beside them. */
const installedPackageCommand = (name: string) => join(dirname(getOpenClawDir()), '.bin', name)

const quoteForPosix = (value: string) => `"${value.replace(/[\\"$`]/g, '\\$&')}"`
const quoteForPowerShell = (value: string) => `'${value.replaceAll("'", "''")}'`
