import { bytesToBase64 } from './base64'

/** What a page can hand to a worker: a form only by its parts. */
export type UploadContent = Blob | [name: string, value: File | string][]

export interface Upload {
  /** Where the relay is, and what it is asked but for the body. */
  relay: string
  request: { headers: Record<string, string> }
  content: UploadContent
}

/** Bytes travel as Base64, so that they arrive unchanged. Answers what the relay answers. */
export async function sendUpload({ relay, request, content }: Upload): Promise<unknown> {
  const encoded = new Response(content instanceof Blob ? content : formOf(content))
  const headers = new Headers(request.headers)
  // Only the form's own type names the boundary between its parts.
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
