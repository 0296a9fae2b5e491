import { bytesToBase64 } from './base64'

/** A form travels as a list of its parts, since `FormData` can't be passed to a worker. */
export type UploadContent = Blob | [name: string, value: File | string][]

export interface Upload {
  /** The relay's address in the service process. */
  relay: string
  /** What the relay is asked, without the body. */
  request: { headers: Record<string, string> }
  content: UploadContent
}

/** Sends the content to the relay in Base64, so that its bytes arrive unchanged, and returns the relay's answer. */
export async function sendUpload({ relay, request, content }: Upload): Promise<unknown> {
  const encoded = new Response(content instanceof Blob ? content : formOf(content))
  const headers = new Headers(request.headers)
  // Only this content type names the boundary between the form's parts.
  if (!(content instanceof Blob)) headers.set('content-type', encoded.headers.get('content-type') ?? '')
  const body = bytesToBase64(new Uint8Array(await encoded.arrayBuffer()))
  const answer = await fetch(relay, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      ...request,
      headers: Object.fromEntries(headers),
      body,
      bodyEncoding: 'base64',
    }),
  })
  return answer.json()
}

function formOf(parts: Exclude<UploadContent, Blob>): FormData {
  const form = new FormData()
  for (const [name, value] of parts) form.append(name, value)
  return form
}
