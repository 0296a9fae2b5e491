import type { English, Translated } from '../../translated'

/** Updates of the application. */
export const updates: Translated<English['updates']> = {
  title: '更新',
  currentVersion: '当前版本',
  autoCheck: '自动检查更新',
  autoCheckDesc: '启动时检查更新',
  autoDownload: '自动更新',
  autoDownloadDesc: '自动下载并安装更新',
  status: {
    checking: '正在检查更新…',
    available: '发现新版本 {{version}}',
    downloaded: '新版本 {{version}} 已下载',
    latest: '已是最新版本',
    failed: '检查更新失败',
    installFailed: '安装程序启动失败，请重试',
    downloading: '正在下载 {{version}}',
    autoInstalling: '{{seconds}} 秒后自动安装…',
  },
  action: {
    check: '检查更新',
    checking: '检查中…',
    download: '下载更新',
    install: '立即安装',
    cancelAutoInstall: '取消',
    retry: '重试',
    openLog: '打开日志',
    downloading: '下载中…',
  },
  log: '日志：{{path}}',
  whatsNew: '更新内容：',
  errorDetails: '错误详情：',
  help: '开启后，将自动下载并安装更新。',
}
