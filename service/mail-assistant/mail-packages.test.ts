import { expect, test, vi } from 'vitest'
import type { CommandResult, CommandRunner } from '../core/run-command'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { getMailAssistantDependencyStatus, installMailAssistantDependencies } from './mail-packages'
import { runMailScript } from './mail-skill'

const home = useRuntimeHome()
const SKILL = '.openclaw/skills/imap-smtp-email'

function offerSkill(dependencies: object, script = ''): void {
  home.write(`${SKILL}/SKILL.md`, '# Mail')
  home.write(`${SKILL}/package.json`, { dependencies })
  home.write(`${SKILL}/scripts/imap.js`, script)
}

const done = { code: 0, stdout: '', stderr: '', timedOut: false }

test('two clicks install the missing packages once, and a script then finds them', async () => {
  offerSkill({ 'ours-a': '1', '@kelvane/ours-b': '2' }, 'console.log(require("ours-a"), process.argv[2])')
  expect(await getMailAssistantDependencyStatus()).toMatchObject({
    installed: false,
    missingPackages: ['ours-a', '@kelvane/ours-b'],
    message: '缺少 2 个运行时依赖：ours-a, @kelvane/ours-b',
  })
  const npm = vi.fn<CommandRunner>(async () => {
    for (const name of ['ours-a', '@kelvane/ours-b']) {
      home.write(`.openclaw/workspace/node_modules/${name}/package.json`, {})
      home.write(`.openclaw/workspace/node_modules/${name}/index.js`, 'module.exports = "found"')
    }
    return done
  })
  const [first, second] = [installMailAssistantDependencies(npm), installMailAssistantDependencies(npm)]
  expect(await first).toMatchObject({ installed: true, message: '邮件助手运行时依赖已就绪。' })
  expect(await second).toMatchObject({ installed: true })
  expect(npm).toHaveBeenCalledOnce()
  expect(npm.mock.lastCall?.[1].slice(-3)).toEqual(['--', 'ours-a', '@kelvane/ours-b'])
  expect(await runMailScript('scripts/imap.js', ['check'], 10_000)).toBe('found check')
})

test.each(['--global', 'git+https://kelvane.test/a', 'somebody/a', '../a', 'a@2', 'a.tgz'])(
  'npm never sees a package called %s',
  async name => {
    offerSkill({ dotenv: '1', [name]: '1' })
    const npm = vi.fn<CommandRunner>()
    await expect(installMailAssistantDependencies(npm)).rejects.toThrow(name)
    expect(npm).not.toHaveBeenCalled()
  },
)

test.each([
  [{ ...done, code: 1, stderr: 'npm error 404\n' }, 'npm error 404'],
  [{ ...done, code: 7 }, 'install 失败，退出码 7'],
  [{ ...done, code: null, timedOut: true }, '执行超时（600s）'],
])('an installation that ends with %j says so, and can be tried again', async (end, reason) => {
  await expect(installMailAssistantDependencies(async () => end)).rejects.toThrow(reason)
  const missing = () => Promise.reject(new Error('spawn npm ENOENT'))
  await expect(installMailAssistantDependencies(missing)).rejects.toThrow(
    /^无法启动依赖安装命令 \(.*npm\): spawn npm ENOENT$/,
  )
})

test('a package that npm has installed only in part doesn’t count as installed', async () => {
  offerSkill({ 'ours-a': '1' })
  const endWith = (end: Partial<CommandResult>) => () => {
    home.write('.openclaw/workspace/node_modules/ours-a/package.json', {})
    return Promise.resolve({ ...done, ...end })
  }
  const install = (end: Partial<CommandResult>) => installMailAssistantDependencies(endWith(end))
  await expect(install({ code: null, timedOut: true })).rejects.toThrow('执行超时')
  await expect(install({ code: 1, stderr: 'offline' })).rejects.toThrow('offline')
  const notStarted = installMailAssistantDependencies(() => Promise.reject(new Error('ENOENT')))
  await expect(notStarted).rejects.toThrow('ENOENT')
  expect(await getMailAssistantDependencyStatus()).toMatchObject({ missingPackages: ['ours-a'] })
  expect(await install({})).toMatchObject({ installed: true })
})

test('a script that hangs is ended; the error of a script that fails has its own message', async () => {
  await expect(runMailScript('scripts/imap.js', [], 1000)).rejects.toThrow('未找到技能目录：imap-smtp-email')
  offerSkill({}, 'if (process.argv[2]) throw "wrong password"; setInterval(() => {}, 1000)')
  await expect(runMailScript('scripts/imap.js', [], 500)).rejects.toThrow('执行超时（1s）')
  await expect(runMailScript('scripts/imap.js', ['fail'], 10_000)).rejects.toThrow('wrong password')
  await expect(runMailScript('scripts/smtp.js', [], 1000)).rejects.toThrow('未找到脚本文件：')
})
