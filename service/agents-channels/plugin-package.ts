import { existsSync } from 'node:fs'
import { cp, readFile, realpath } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { findObject, parseJsonObject } from '../core/json-object'
import { replaceFolder } from '../runtime-files/replace-folder'

/** Copies a plugin from the npm packages of a source tree, with its dependencies, so that it runs elsewhere. */
export async function copyPluginFromNodeModules(
  packageFolder: string,
  target: string,
  prepare: (copy: string) => Promise<void>,
): Promise<void> {
  // Some package managers install links. Dependencies then lie beside the folder to which the link leads.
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
    // An optional dependency may be missing.
    if (!folder) continue
    copied.add(name)
    await cp(folder, join(target, name), { recursive: true, dereference: true })
    await copyDependencies(await realpath(folder), target, copied)
  }
}

/** Searches as Node does: in the `node_modules` of this folder, then of each folder above. */
function findPackage(name: string, from: string): string | undefined {
  const folder = join(from, 'node_modules', name)
  if (existsSync(folder)) return folder
  return dirname(from) === from ? undefined : findPackage(name, dirname(from))
}
