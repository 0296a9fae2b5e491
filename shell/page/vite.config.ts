import { defineConfig } from 'vite'

/** What the shell runs in each page before the bridge script: one plain script without imports. */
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
