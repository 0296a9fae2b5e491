import { defineConfig } from 'vite'

/** One CommonJS file, since the bridge loads it as it would load the native library: at once. */
export default defineConfig({
  build: {
    outDir: 'dist-electron/standins',
    emptyOutDir: true,
    target: 'node20',
    ssr: 'standins/kit/library.ts',
    rolldownOptions: { output: { format: 'cjs', entryFileNames: 'kit.cjs' } },
  },
})
