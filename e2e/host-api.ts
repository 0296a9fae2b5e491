import type { HostApiRoute } from '#contract/host-api-routes'
import { expect } from '@playwright/test'

export const HOST_API = 'http://127.0.0.1:13210/api'

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'
/** An address with any text in the place of each "*". */
type Filled<Address extends string> = Address extends `${infer Start}*${infer Rest}`
  ? `${Start}${string}${Filled<Rest>}`
  : Address
type PathOf<Asked extends Method, Route = HostApiRoute> = Route extends `${Asked} /api/${infer Address}`
  ? Filled<Address>
  : never

/** Calls the local HTTP API, as any other program on this computer can. */
export async function callHostApi<Asked extends Method>(
  method: Asked,
  path: PathOf<Asked> | `${PathOf<Asked>}?${string}`,
  body?: object,
): Promise<unknown> {
  const request = { method, body: JSON.stringify(body) }
  return await (await fetch(`${HOST_API}/${path}`, request)).json()
}

export async function startGateway(): Promise<void> {
  expect(await callHostApi('POST', 'gateway/start')).toEqual({ success: true })
}

interface HostEvent {
  name: string
  data: Record<string, string>
}

/** Collects the events that the application sends to its pages from now on and whose names begin with `prefix`. */
export async function listenToEvents(prefix: string): Promise<HostEvent[]> {
  const heard: HostEvent[] = []
  const { body } = await fetch(`${HOST_API}/events`)
  const read = async () => {
    let text = ''
    for await (const chunk of body?.pipeThrough(new TextDecoderStream()) ?? []) {
      const frames = (text + chunk).split('\n\n')
      text = frames.pop() ?? ''
      for (const frame of frames) {
        const [, name = '', data = ''] = /^event: (.*)\ndata: (.*)$/.exec(frame) ?? []
        if (name.startsWith(prefix)) heard.push({ name, data: JSON.parse(data) as HostEvent['data'] })
      }
    }
  }
  read().catch(() => undefined) // the application has quit
  return heard
}
