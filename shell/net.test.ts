import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import { connect, createServer as createSocksServer, type AddressInfo, type Server } from 'node:net'
import { text } from 'node:stream/consumers'
import { gzipSync } from 'node:zlib'
import type { AuthInfo, ClientRequestConstructorOptions, IncomingMessage } from 'electron'
import { net, session } from 'electron'
import { afterEach, expect, test } from 'vitest'

const servers: Server[] = []
afterEach(async () => {
  servers.splice(0).forEach(server => server.close())
  await session.defaultSession.setProxy({ mode: 'direct' })
})

/** Starts a server and returns its host. The name isn't `localhost`, which no proxy is used for. */
async function serve(listener: RequestListener): Promise<string> {
  const server = createServer(listener)
  servers.push(server)
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return `site.kelvane.test:${(server.address() as AddressInfo).port}`
}

type Login = (info: AuthInfo, answer: (name?: string, password?: string) => void) => void

async function ask(
  options: ClientRequestConstructorOptions,
  { body = '', login }: { body?: string; login?: Login } = {},
) {
  const request = net.request(options)
  if (login) request.on('login', login)
  request.end(body)
  const [response] = (await once(request, 'response')) as [IncomingMessage & NodeJS.ReadableStream]
  return { status: response.statusCode, text: () => text(response) }
}

/** Lets nobody through but "mira" with the password "open". */
const guarded =
  (status: 401 | 407): RequestListener =>
  ({ headers }, response) => {
    const [given, wish] =
      status === 407
        ? [headers['proxy-authorization'], 'Proxy-Authenticate']
        : [headers.authorization, 'WWW-Authenticate']
    if (given === `Basic ${Buffer.from('mira:open').toString('base64')}`) response.end('through')
    else response.writeHead(status, { [wish]: 'Basic realm="house"' }).end('Who are you?')
  }

test.each([407, 401] as const)('the status %i asks for a login, once', async status => {
  const guard = await serve(guarded(status))
  const url = status === 407 ? 'http://somewhere.example/' : `http://${guard}/`
  if (status === 407)
    await session.defaultSession.setProxy({ mode: 'fixed_servers', proxyRules: `http=${guard}` })

  const unanswered = await ask({ url })
  expect(unanswered.status).toBe(status)
  expect(await unanswered.text()).toBe('Who are you?')

  const asked: AuthInfo[] = []
  const passwords = ['wrong', 'open']
  const login: Login = (info, answer) => {
    asked.push(info)
    answer('mira', passwords.shift())
  }
  expect(await (await ask({ url }, { login })).text()).toBe('through')
  expect(await (await ask({ url }, { login })).text()).toBe('through')
  const port = Number(guard.split(':')[1])
  const info = { isProxy: status === 407, scheme: 'basic', host: 'site.kelvane.test', port, realm: 'house' }
  expect(asked).toEqual([info, info])
})

test('when a proxy refuses a secure connection, its status is reported but its text can’t be read', async () => {
  const proxy = await serve(() => undefined)
  servers[0]?.on('connect', (_request, socket) =>
    socket.end('HTTP/1.1 407 Login\r\nProxy-Authenticate: Basic realm="house"\r\n\r\nWho are you?'),
  )
  await session.defaultSession.setProxy({ mode: 'fixed_servers', proxyRules: `https=${proxy}` })
  const { status, text: read } = await ask({ url: 'https://somewhere.example/' })
  expect(status).toBe(407)
  await expect(read()).rejects.toThrow('net::ERR_TUNNEL_CONNECTION_FAILED')
})

test('a SOCKS proxy is told the name of the host', async () => {
  const origin = await serve((request, response) => response.end(`for ${request.headers.host}`))
  const port = Number(origin.split(':')[1])
  const wishes: string[] = []
  const proxy = createSocksServer(socket => {
    socket.once('data', () => {
      socket.write(Buffer.from([5, 0]))
      socket.once('data', wish => {
        wishes.push(wish.subarray(5, -2).toString())
        socket.write(Buffer.from([5, 0, 0, 1, 127, 0, 0, 1, 0, 80]))
        const onward = connect(port, '127.0.0.1')
        socket.pipe(onward).pipe(socket)
      })
    })
  }).listen(0, '127.0.0.1')
  servers.push(proxy)
  await once(proxy, 'listening')
  const proxyRules = `socks5://127.0.0.1:${(proxy.address() as AddressInfo).port}`
  await session.defaultSession.setProxy({ mode: 'fixed_servers', proxyRules })
  expect(await (await ask({ url: 'http://somewhere.example/' })).text()).toBe('for somewhere.example')
  expect(wishes).toEqual(['somewhere.example'])
})

test.each([
  ['http=PROXY', 'proxy', ''],
  ['PROXY', 'proxy', ''],
  ['http=http://mira:open@PROXY', 'direct', ': a rule with a password is dropped'],
  ['http=my PROXY', 'direct', ': an address with a blank is none'],
  ['https=PROXY;PROXY', 'direct', ': a bare address after those for schemes is ignored'],
])('the proxy rule %s leads to the %s answer%s', async (proxyRules, expected, _reason) => {
  const proxy = await serve((_request, response) => response.end('proxy'))
  const origin = await serve((_request, response) => response.end('direct'))
  await session.defaultSession.setProxy({
    mode: 'fixed_servers',
    proxyRules: proxyRules.replaceAll('PROXY', proxy),
  })
  expect(await (await ask({ url: `http://${origin}/` })).text()).toBe(expected)
})

test('a body travels with every method, and a compressed one comes back readable', async () => {
  const origin = await serve(async (request, response) => {
    response
      .writeHead(200, { 'Content-Encoding': 'gzip' })
      .end(gzipSync(`${request.method} ${await text(request)}`))
  })
  const answer = await ask({ url: `http://${origin}/`, method: 'DELETE' }, { body: 'this' })
  expect(await answer.text()).toBe('DELETE this')
  const head = await ask({ url: `http://${origin}/`, method: 'HEAD' })
  expect(await head.text()).toBe('')
})

test('reading a body that breaks off fails', async () => {
  const origin = await serve((_request, response) => {
    response.writeHead(200, { 'Content-Length': 10 }).write('half', () => response.destroy())
  })
  const answer = await ask({ url: `http://${origin}/` })
  await expect(answer.text()).rejects.toThrow('net::ERR_CONTENT_LENGTH_MISMATCH')
})

test('headers that belong to the connection can’t be set', async () => {
  const request = net.request({ url: 'http://127.0.0.1/', headers: { 'Transfer-Encoding': 'chunked' } })
  request.end()
  expect(await once(request, 'error')).toMatchObject([{ message: 'net::ERR_INVALID_ARGUMENT' }])
})
