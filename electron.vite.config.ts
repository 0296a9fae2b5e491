import react from '@vitejs/plugin-react'
import tailwindcss from '@tailwindcss/vite'
import { resolve } from 'node:path'
import { defineConfig } from 'electron-vite'
import { buildSettings } from './contract/build-settings-table'

const define = buildSettings(process.env)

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
    plugins: [react(), tailwindcss()],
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
