import { existsSync } from 'node:fs'
import { cp, readFile, realpath } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { findObject, parseJsonObject } from '../core/json-object'
import { replaceFolder } from '../runtime-files/replace-folder'

/** Copies a plugin from the packages of a source tree, with all that it needs, so that it runs elsewhere. */
export async function copyPluginFromNodeModules(
  packageFolder: string,
  target: string,
  prepare: (copy: string) => Promise<void>,
): Promise<void> {
  // Packages are links in some trees, and lie beside what they need.
  const source = await realpath(packageFolder)
  await replaceFolder(source, target, {
    dereference: true,
    async prepare(copy) {
      await copyDependencies(source, join(copy, 'node_modules'), new Set())
      await prepare(copy)
    },
  })
}

async function copyDependencies(source: string, target: string, copied: Set<string>): Promise<void> {
  const manifest = parseJsonObject(await readFile(join(source, 'package.json'), 'utf8'))
  const names = Object.keys(findObject(manifest, 'dependencies') ?? {}).filter(name => !copied.has(name))
  for (const name of names) {
    const folder = findPackage(name, source)
    // An optional one may be missing.
    if (!folder) continue
    copied.add(name)
    await cp(folder, join(target, name), { recursive: true, dereference: true })
    await copyDependencies(await realpath(folder), target, copied)
  }
}

/** As Node does: in the nearest folder of packages above that has it. */
function findPackage(name: string, from: string): string | undefined {
  const folder = join(from, 'node_modules', name)
  if (existsSync(folder)) return folder
  return dirname(from) === from ? undefined : findPackage(name, dirname(from))
}
