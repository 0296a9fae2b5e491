import { createServer, request as send } from 'node:http'
import { CLOUD_PORT } from '../standins/cloud/server'
import { expect, test } from './application'
import { callHostApi } from './host-api'
import { button, startSignedIn } from './people'

const PROXY_PORT = 3128
const CLOUD = `http://cloud.kelvane.test:${CLOUD_PORT}`

test('the service process and the pages use a proxy with a password, which stands in no log', async ({
  application,
}) => {
  const carried: string[] = []
  const proxy = createServer((request, response) => {
    const { 'proxy-authorization': login, ...headers } = request.headers
    if (login !== `Basic ${Buffer.from('mira:open;sésame@1/2').toString('base64')}`)
      return void response.writeHead(407, { 'Proxy-Authenticate': 'Basic realm="house"' }).end()
    carried.push(`${request.method} ${request.url}`)
    const onward = send({ port: CLOUD_PORT, method: request.method, path: request.url, headers }, answer => {
      response.writeHead(answer.statusCode ?? 502, answer.headers)
      answer.pipe(response)
    })
    request.pipe(onward)
  }).listen(PROXY_PORT, '127.0.0.1')
  try {
    const page = await startSignedIn(application)
    await expect(button(page, 'Add Device')).toBeVisible()
    await callHostApi('PUT', 'settings/devModeUnlocked', { value: true })
    await application.command('clickMenuItem', 'Navigate > Settings')
    await page.getByRole('switch', { name: 'Gateway Proxy' }).click()
    const address = `mira:open;sésame@1/2@127.0.0.1:${PROXY_PORT}`
    await page.getByRole('textbox', { name: 'Proxy Server' }).fill(` ${address.replaceAll(':', '：')} `)
    await button(page, 'Save').click()
    await expect(page.getByText('Proxy Settings Saved')).toBeVisible()
    await button(page, 'Check for Updates').click()
    await expect(page.getByText('You are on the latest version')).toBeVisible()
    expect(carried).toContain(`POST ${CLOUD}/appserver/gateway/app/v1`)

    await application.quit()
    const again = await application.start()
    await expect(button(again, 'Add Device')).toBeVisible()
    expect(await again.evaluate(url => fetch(url).then(({ status }) => status), `${CLOUD}/a-page`)).toBe(404)
    expect(carried).toContain(`GET ${CLOUD}/a-page`)
    expect(application.output + application.log() + application.crashLog()).not.toContain('sésame')
  } finally {
    proxy.close()
  }
})
