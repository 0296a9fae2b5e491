import type { MailTestResult } from '#contract/mail-assistant'
import { reasonText } from '#contract/reasons'
import { getMailAssistantConfig } from './mail-config'
import { getMailAssistantDependencyStatus } from './mail-packages'
import { runMailScript } from './mail-skill'

type Passed = Extract<MailTestResult, { success: true }>

const RECEIVING_LIMIT_MS = 20_000
const SENDING_LIMIT_MS = 30_000

/** Tests receiving: reads the newest mail. */
export async function testMailAssistantImap(): Promise<Passed> {
  const output = await check('scripts/imap.js', ['check', '--limit', '1'], RECEIVING_LIMIT_MS)
  const found = Array.isArray(output) && output.length > 0
  const details = found ? `，读取到 ${output.length} 封邮件样本` : '，邮箱可正常访问'
  return { success: true, message: `IMAP 连接成功${details}`, output }
}

/** Tests sending: has the skill send a test mail. */
export async function testMailAssistantSmtp(): Promise<Passed> {
  const output = await check('scripts/smtp.js', ['test'], SENDING_LIMIT_MS)
  return { success: true, message: 'SMTP 连接成功，测试邮件已提交。', output }
}

/** Runs a script of the skill and returns its output; undefined when it has printed nothing. */
async function check(script: string, args: string[], timeoutMs: number): Promise<unknown> {
  const { missingPackages } = await getMailAssistantDependencyStatus()
  if (missingPackages.length > 0)
    throw new Error(reasonText('邮件助手依赖未安装：{names}', { names: missingPackages.join(', ') }))
  const { configured } = await getMailAssistantConfig()
  if (!configured) throw new Error(reasonText('邮箱配置不完整，请先完成 IMAP/SMTP 配置后再测试。'))
  const output = await runMailScript(script, args, timeoutMs)
  try {
    return JSON.parse(output) as unknown
  } catch {
    return output || undefined
  }
}
