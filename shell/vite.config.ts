import { defineConfig } from 'vite'

/** Our own desktop shell is a tool beside the application and never part of what is shipped. */
export default defineConfig({
  build: {
    outDir: 'dist-electron/shell',
    emptyOutDir: true,
    target: 'node20',
    ssr: true,
    rolldownOptions: {
      input: ['register', 'resolve', 'running', 'internet-check', 'native-child'].map(
        name => `shell/${name}.ts`,
      ),
      output: { format: 'es', entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' },
    },
  },
})
