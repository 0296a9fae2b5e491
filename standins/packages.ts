import { chmodSync, cpSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { build } from 'vite'
import { buildSettings } from '#contract/build-settings-table'

interface Package {
  /** Where the package is put, below the folder of the built stand-ins. */
  folder: string
  /** The sources of its modules, by the names of the built ones. They need no other package and run in plain Node. */
  modules: Record<string, string>
  format: 'es' | 'cjs'
  /** A folder that is copied beside the modules as it is: manifests, documents. */
  files?: string
}

const packages: Package[] = [
  // CommonJS, since these modules are loaded synchronously, as the bridge loads the kit's library.
  {
    folder: 'loaded',
    modules: {
      'kit.cjs': 'standins/kit/library.ts',
      'names.cjs': 'shell/stand-in-names.ts',
      'profile.cjs': 'shell/trial-profile.ts',
      'window.cjs': 'shell/window-note.ts',
      'quit.cjs': 'shell/quit-with-start.ts',
      'camera.cjs': 'shell/kit-camera.ts',
    },
    format: 'cjs',
  },
  {
    folder: 'node_modules/openclaw',
    modules: {
      'openclaw.mjs': 'standins/runtime/openclaw.ts',
      'dist/plugin-sdk/provider-auth.js': 'standins/runtime/provider-auth.ts',
      'dist/plugin-sdk/provider-catalog.js': 'standins/runtime/provider-catalog.ts',
    },
    format: 'es',
    files: 'standins/runtime/files',
  },
  {
    folder: 'earlier/node_modules/openclaw',
    modules: { 'openclaw.mjs': 'standins/runtime/earlier.ts' },
    format: 'es',
    files: 'standins/runtime/files',
  },
  {
    folder: 'node_modules/clawhub',
    modules: { 'bin/clawdhub.js': 'standins/runtime/clawhub.ts' },
    format: 'es',
    files: 'standins/runtime/registry',
  },
  {
    folder: 'node_modules/whatsapp-client',
    modules: { 'index.cjs': 'standins/runtime/whatsapp-client.ts' },
    format: 'cjs',
    files: 'standins/runtime/whatsapp-files',
  },
  // These come first on the PATH, before other programs of the same names.
  {
    folder: 'programs',
    modules: { 'uv.mjs': 'standins/programs/uv.ts', 'npm.mjs': 'standins/programs/npm.ts' },
    format: 'es',
    files: 'standins/programs/files',
  },
]

/** Commands for a terminal, and the modules they run. */
const launchers = {
  'programs/uv': 'uv.mjs',
  'programs/npm': 'npm.mjs',
  'node_modules/.bin/clawhub': '../clawhub/bin/clawdhub.js',
}

/** The messaging plugins that come with the application, each in a folder of its own. */
const plugins = { source: 'standins/runtime/plugins', folder: 'build/openclaw-plugins' }
const pluginsForEarlier = { ...plugins, folder: 'earlier/build/openclaw-plugins' }

/** The agent runtime's own plugins, of which only the manifests are read. */
const ownPlugins = { source: 'standins/runtime/own-plugins', folder: 'node_modules/openclaw/dist/extensions' }
const earlierPlugins = {
  source: 'standins/runtime/earlier-plugins',
  folder: 'earlier/node_modules/openclaw/dist/extensions',
}

/** The real package, because skills' scripts read their settings by its particular rules. */
const dotenv = { source: 'node_modules/dotenv', folder: 'programs/packages/dotenv' }

/** The agent runtime brings this package along, to show codes in its own terminal. */
const qrCodes = { source: 'node_modules/qrcode-terminal', folder: 'node_modules/qrcode-terminal' }

export async function buildStandIns(target: string): Promise<void> {
  await Promise.all(packages.map(one => bundle(target, one)))
  for (const { source, folder } of [
    plugins,
    pluginsForEarlier,
    ownPlugins,
    earlierPlugins,
    dotenv,
    qrCodes,
  ]) {
    rmSync(join(target, folder), { recursive: true, force: true })
    cpSync(source, join(target, folder), { recursive: true })
  }
  for (const [command, module] of Object.entries(launchers)) writeLauncher(join(target, command), module)
}

async function bundle(target: string, { folder, modules, format, files }: Package): Promise<void> {
  await build({
    configFile: false,
    logLevel: 'warn',
    define: buildSettings(process.env),
    publicDir: files ?? false,
    ssr: { noExternal: true, external: ['koffi', 'electron'] },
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

function writeLauncher(command: string, module: string): void {
  mkdirSync(dirname(command), { recursive: true })
  writeFileSync(command, `#!/bin/sh\nexec node "$(dirname "$0")/${module}" "$@"\n`)
  chmodSync(command, 0o755)
  writeFileSync(`${command}.cmd`, `@node "%~dp0${module}" %*\r\n`)
}
