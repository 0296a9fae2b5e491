import { chmodSync, cpSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'vite'
import { buildSettings } from '../scripts/build-settings'

interface Package {
  /** Where it is put, below the stand-ins' built folder. */
  folder: string
  /** Its modules by the names they get. Each package is complete by itself and runs in plain Node. */
  modules: Record<string, string>
  format: 'es' | 'cjs'
  /** Lies beside the modules as it is: manifests, documents. */
  files?: string
}

const packages: Package[] = [
  // CommonJS, since whoever loads one needs it at once, as the bridge does the kit's library.
  {
    folder: 'loaded',
    modules: { 'kit.cjs': 'standins/kit/library.ts', 'names.cjs': 'shell/stand-in-names.ts' },
    format: 'cjs',
  },
  {
    folder: 'node_modules/openclaw',
    modules: {
      'openclaw.mjs': 'standins/runtime/openclaw.ts',
      'dist/plugin-sdk/provider-catalog.js': 'standins/runtime/provider-catalog.ts',
    },
    format: 'es',
    files: 'standins/runtime/files',
  },
]

/** The messaging plugins that come with the application, each in a folder of its own. */
const plugins = { source: 'standins/runtime/plugins', folder: 'build/openclaw-plugins' }

/** Found on the PATH before any other program of that name. */
const programs = { uv: 'standins/programs/uv.ts' }

export async function buildStandIns(target: string): Promise<void> {
  const modules = Object.fromEntries(
    Object.entries(programs).map(([name, source]) => [`${name}.mjs`, source]),
  )
  await Promise.all(
    [...packages, { folder: 'programs', modules, format: 'es' } as const].map(one => bundle(target, one)),
  )
  rmSync(join(target, plugins.folder), { recursive: true, force: true })
  cpSync(plugins.source, join(target, plugins.folder), { recursive: true })
  for (const name of Object.keys(programs)) writeLauncher(join(target, 'programs', name))
}

async function bundle(target: string, { folder, modules, format, files }: Package): Promise<void> {
  await build({
    configFile: false,
    logLevel: 'warn',
    define: buildSettings(),
    publicDir: files ?? false,
    ssr: { noExternal: true, external: ['koffi'] },
    build: {
      outDir: join(target, folder),
      emptyOutDir: true,
      target: 'node20',
      ssr: true,
      rolldownOptions: {
        input: modules,
        output: {
          format,
          entryFileNames: '[name]',
          chunkFileNames: `dist/[name].${format === 'es' ? 'mjs' : 'cjs'}`,
        },
      },
    },
  })
}

function writeLauncher(program: string): void {
  writeFileSync(program, '#!/bin/sh\nexec node "$0.mjs" "$@"\n')
  chmodSync(program, 0o755)
  writeFileSync(`${program}.cmd`, '@node "%~dpn0.mjs" %*\r\n')
}
