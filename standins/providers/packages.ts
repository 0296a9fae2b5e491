import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { Answer, type Capability } from './capability'
import { tarball } from './tarball'

const FOLDER = join(import.meta.dirname, '..', 'programs', 'files', 'packages', '@google', 'gemini-cli-core')
const FILES = ['package.json', 'dist/src/code_assist/oauth2.js']

/** A registry of packages with the only one that the application downloads without npm. */
export const packages: Capability = {
  routes: {
    'GET /registry/@google/gemini-cli-core/latest': ({ origin }) => ({
      version: '0.1.0',
      dist: { tarball: `${origin}/registry/gemini-cli-core-0.1.0.tgz` },
    }),
    'GET /registry/gemini-cli-core-0.1.0.tgz'() {
      const files = FILES.map(file => [`package/${file}`, readFileSync(join(FOLDER, file), 'utf8')])
      const headers = { 'Content-Type': 'application/octet-stream' }
      return new Answer(200, headers, tarball(Object.fromEntries(files) as Record<string, string>))
    },
  },
}
