import { defineConfig } from 'vite'

/** Where the application's `import 'electron'` finds the shell. Electron itself never looks there. */
const ELECTRON = 'node_modules/electron'

export default defineConfig({
  build: {
    outDir: 'dist-electron',
    emptyOutDir: false,
    target: 'node20',
    ssr: true,
    rolldownOptions: {
      input: {
        [`${ELECTRON}/index`]: 'shell/running.ts',
        [`${ELECTRON}/native-child`]: 'shell/native-child.ts',
        [`${ELECTRON}/utility-child`]: 'shell/utility-child.ts',
        'shell/internet-check': 'shell/internet-check.ts',
      },
      output: { format: 'es', entryFileNames: '[name].js', chunkFileNames: `${ELECTRON}/[name].js` },
    },
  },
  plugins: [
    {
      name: 'package',
      generateBundle() {
        const source = JSON.stringify({ type: 'module', exports: './index.js' })
        this.emitFile({ type: 'asset', fileName: `${ELECTRON}/package.json`, source })
      },
    },
  ],
})
