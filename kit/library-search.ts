import { existsSync } from 'node:fs'
import { join } from 'node:path'

const WINDOWS_FOLDERS = ['resources/libs/win', 'libs/win', '.']
const WINDOWS_NAMES = ['dllusbxu.dll', 'dllusbxu_sn.dll']

export interface SearchPlace {
  platform: NodeJS.Platform
  arch: string
  /** The running script's folder. */
  folder: string
  /** Where an installed application keeps its resources. */
  resourcesPath: string | undefined
}

/** The file of the kit's native library, if this computer has one. */
export function resolveUsbXuLibraryPath(place: SearchPlace, exists = existsSync): string | undefined {
  const { folder, resourcesPath } = place
  const bases = [
    ...(resourcesPath ? [resourcesPath, join(resourcesPath, 'resources')] : []),
    join(folder, '../..'),
    join(folder, '../../..'),
  ]
  return candidates(place)
    .flatMap(files => bases.flatMap(base => files.map(file => join(base, file))))
    .find(exists)
}

/** Files below each base folder. A later list counts only when no base folder holds a file of an earlier one. */
function candidates({ platform, arch }: SearchPlace): string[][] {
  const macFiles = (architecture: string) =>
    ['resources/libs', 'libs'].map(libs => `${libs}/${architecture}/libxu.dylib`)
  if (platform === 'win32')
    return [WINDOWS_FOLDERS.flatMap(sub => WINDOWS_NAMES.map(name => `${sub}/${name}`))]
  if (platform !== 'darwin') return []
  return arch === 'arm64' ? [macFiles('mac_arm64')] : [macFiles('mac_x64'), macFiles('mac_arm64')]
}
