import { defineConfig } from 'vite'

/** CommonJS files, since whoever loads one needs it at once, as the bridge does the kit's library. */
export default defineConfig({
  build: {
    outDir: 'dist-electron/standins',
    emptyOutDir: true,
    target: 'node20',
    ssr: true,
    rolldownOptions: {
      input: { kit: 'standins/kit/library.ts', names: 'shell/stand-in-names.ts' },
      output: { format: 'cjs', entryFileNames: '[name].cjs' },
    },
  },
})
