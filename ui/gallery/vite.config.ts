import react from '@vitejs/plugin-react'
import tailwindcss from '@tailwindcss/vite'
import { defineConfig } from 'vite'
import { buildSettings } from '#contract/build-settings-table'

// `npx vite ui/gallery` shows every component in both themes. Nothing of it is shipped.
export default defineConfig({ define: buildSettings({}), plugins: [react(), tailwindcss()] })
