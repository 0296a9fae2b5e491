import { defineConfig } from 'vite'

/** Builds the script that the shell runs in each page before the bridge script: one file without imports. */
export default defineConfig({
  build: {
    outDir: 'dist-electron/shell-page',
    emptyOutDir: true,
    lib: {
      entry: 'shell/page/connect.ts',
      formats: ['iife'],
      name: 'shellPage',
      fileName: () => 'connect.js',
    },
  },
})
