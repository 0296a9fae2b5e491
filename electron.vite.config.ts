import react from '@vitejs/plugin-react'
import tailwindcss from '@tailwindcss/vite'
import { createHash } from 'node:crypto'
import { resolve } from 'node:path'
import { defineConfig } from 'electron-vite'
import type { Plugin } from 'vite'
import { buildSettings } from './contract/build-settings-table'

const define = buildSettings(process.env)

/**
 * Lets the built page run no scripts but its own files and the inline one. Whatever gets into a page otherwise reaches
 * the signed-in session and the user's files. The policy stands in the page, so it holds however the page is loaded.
 */
const onlyOwnScripts: Plugin = {
  name: 'only-own-scripts',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const script = /<script>([^]*?)<\/script>/.exec(html)
      if (!script) throw new Error('ui/index.html has no inline script')
      const hash = createHash('sha256')
        .update(script[1] ?? '')
        .digest('base64')
      const policy = `script-src 'self' 'sha256-${hash}'; object-src 'none'; base-uri 'none'`
      const meta = `<meta http-equiv="Content-Security-Policy" content="${policy}" />\n    `
      return html.slice(0, script.index) + meta + html.slice(script.index)
    },
  },
}

export default defineConfig({
  main: {
    define,
    build: {
      outDir: 'dist-electron/main',
      externalizeDeps: true,
      rolldownOptions: {
        // Settled when the application starts: our own shell has an answer of its own.
        external: ['#internet-check'],
        input: {
          index: resolve('service/start/index.ts'),
          'usb-native-worker': resolve('service/device/usb-native-worker.ts'),
        },
        // One flat folder: resources and the UI bundle are found two levels above the running file.
        output: { format: 'es', chunkFileNames: '[name]-[hash].js' },
      },
    },
  },
  preload: {
    define,
    build: {
      outDir: 'dist-electron/preload',
      externalizeDeps: { exclude: [] },
      rolldownOptions: {
        input: { index: resolve('bridge/index.ts') },
        output: { format: 'cjs', entryFileNames: '[name].cjs', codeSplitting: false },
      },
    },
  },
  renderer: {
    root: 'ui',
    base: './',
    define,
    plugins: [react(), tailwindcss(), onlyOwnScripts],
    build: {
      outDir: resolve('dist'),
      emptyOutDir: true,
      minify: true,
      // The page comes from this machine: one large file is read faster than many small ones.
      chunkSizeWarningLimit: 2000,
      rolldownOptions: { input: resolve('ui/index.html') },
    },
  },
})
