import { defineConfig } from 'electron-vite'
import config from '../electron.vite.config'
import { buildSettings } from '../contract/build-settings-table'

/** The service process of a build that prepares the agent runtime by itself. All else is as in every build. */
export default defineConfig({
  main: {
    ...config.main,
    define: buildSettings({ ...process.env, KELVANE_RUNTIME_PROVISIONING: 'true' }),
    build: { ...config.main?.build, outDir: 'dist-electron/provisioned' },
  },
})
